/*
 * Applies KV_TABLE_ROWS to the rows of player characters, their making and bought room.
 */
#include "data/tables/characters/player_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_PCInfoType);
KV_TABLE_ROWS(kv_PCPointInfoType);
KV_TABLE_ROWS(kv_CharacterMakingInfoType);
KV_TABLE_ROWS(kv_CostGrowthPointInfoType);
