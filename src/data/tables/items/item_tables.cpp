/*
 * Hands the row types of items, appearances and equipment effects to KV_TABLE_ROWS.
 */
#include "data/tables/items/item_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_ItemBaseInfoType);
KV_TABLE_ROWS(kv_ItemAppearanceInfoType);
KV_TABLE_ROWS(kv_ItemEquipmentEffectInfoType);
