/*
 * Hands the row types of stores and their goods to KV_TABLE_ROWS.
 */
#include "data/tables/items/store_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_StoreInfoType);
KV_TABLE_ROWS(kv_StoreGoodsInfoType);
