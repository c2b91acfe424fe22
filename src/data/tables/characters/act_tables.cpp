/*
 * Applies KV_TABLE_ROWS to the row types for situations, acts and conditions.
 */
#include "data/tables/characters/act_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_CharSituationActInfoType);
KV_TABLE_ROWS(kv_CharacterActInfoType);
KV_TABLE_ROWS(kv_ActSituationInfoType);
KV_TABLE_ROWS(kv_ActConditionInfoType);
