/*
 * Hands the row types of things dropped in the field to KV_TABLE_ROWS.
 */
#include "data/tables/items/instance_item_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_InstanceItemInfoType);
KV_TABLE_ROWS(kv_InstanceItemGroupInfoType);
KV_TABLE_ROWS(kv_InstanceItemDropInfoType);
