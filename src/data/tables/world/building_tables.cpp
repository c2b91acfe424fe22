/*
 * Hands the row types of buildings, town levels and props to KV_TABLE_ROWS.
 */
#include "data/tables/world/building_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_BuildingInfoType);
KV_TABLE_ROWS(kv_BuildingLevelInfoType);
KV_TABLE_ROWS(kv_HometownLevelInfoType);
KV_TABLE_ROWS(kv_PropInfoType);
