/*
 * Expands KV_TABLE_ROWS for the rows of HUD items, HUDs and menu nodes.
 */
#include "data/tables/client/menu_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_HUDItemInfoType);
KV_TABLE_ROWS(kv_HUDInfoType);
KV_TABLE_ROWS(kv_NaviInfoType);
