/*
 * Applies KV_TABLE_ROWS to the rows of monsters, spawners and totems.
 */
#include "data/tables/characters/monster_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_MonsterExInfoType);
KV_TABLE_ROWS(kv_MonsterSpawnInfoType);
KV_TABLE_ROWS(kv_TotemInfoType);
