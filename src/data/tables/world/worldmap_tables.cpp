/*
 * Applies KV_TABLE_ROWS to the rows of the world map's spots and picture.
 */
#include "data/tables/world/worldmap_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_WorldmapSpotInfoType);
KV_TABLE_ROWS(kv_WorldmapUIInfoType);
