/*
 * Hands the two row types of crafting to the table reader's macro.
 */
#include "data/tables/items/craft_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_CraftInfoType);
KV_TABLE_ROWS(kv_CraftOpenInfoType);
