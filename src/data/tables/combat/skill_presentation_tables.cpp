/*
 * Applies KV_TABLE_ROWS to the row types for how skills and states look.
 */
#include "data/tables/combat/skill_presentation_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_VskillInfoType);
KV_TABLE_ROWS(kv_VskillEffectGroupInfoType);
KV_TABLE_ROWS(kv_VstateEffectGroupInfoType);
KV_TABLE_ROWS(kv_VPhysicsInfoType);
