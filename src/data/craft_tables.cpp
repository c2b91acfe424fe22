/*
 * Applies the table reader's KV_TABLE_ROWS to both craft row types.
 */
#include "data/craft_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_CraftInfoType);
KV_TABLE_ROWS(kv_CraftOpenInfoType);
