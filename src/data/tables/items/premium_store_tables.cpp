/*
 * Hands the row types of articles, lotteries and coupons to KV_TABLE_ROWS.
 */
#include "data/tables/items/premium_store_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_CashItemInfoType);
KV_TABLE_ROWS(kv_GachaInfoType);
KV_TABLE_ROWS(kv_CouponInfoType);
