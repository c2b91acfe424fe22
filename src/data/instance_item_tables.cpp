/*
 * Sets up three row types, for instance items, groups and drops.
 */
#include "data/instance_item_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_InstanceItemInfoType);
KV_TABLE_ROWS(kv_InstanceItemGroupInfoType);
KV_TABLE_ROWS(kv_InstanceItemDropInfoType);
