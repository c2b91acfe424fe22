/*
 * Applies KV_TABLE_ROWS to the world map's two row types.
 */
#include "data/worldmap_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_WorldmapSpotInfoType);
KV_TABLE_ROWS(kv_WorldmapUIInfoType);
