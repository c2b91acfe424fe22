/*
 * Instantiates kv_MakeTable for kv_StoreInfoType and kv_StoreGoodsInfoType, whose definitions it
 * needs.
 */
#include "data/store_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_StoreInfoType);
KV_TABLE_ROWS(kv_StoreGoodsInfoType);
