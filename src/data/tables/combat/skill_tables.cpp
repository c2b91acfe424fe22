/*
 * Applies KV_TABLE_ROWS to the row types of skills, their effects, combo damage and voice texts.
 */
#include "data/tables/combat/skill_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_SkillInfoType);
KV_TABLE_ROWS(kv_SkillEffectInfoType);
KV_TABLE_ROWS(kv_SkillEffectGroupInfoType);
KV_TABLE_ROWS(kv_AttackComboDamageRateInfoType);
KV_TABLE_ROWS(kv_SkillConnectEffectInfoType);
KV_TABLE_ROWS(kv_SkillVoiceTextInfoType);
