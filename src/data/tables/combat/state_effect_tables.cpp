/*
 * Applies KV_TABLE_ROWS to the row types of state effects and buffs.
 */
#include "data/tables/combat/state_effect_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_StateEffectInfoType);
KV_TABLE_ROWS(kv_StateEffectGroupInfoType);
KV_TABLE_ROWS(kv_BuffInfoType);
KV_TABLE_ROWS(kv_MultiSupportBuffInfoType);
