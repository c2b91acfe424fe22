/*
 * Hands the row types of waters, fish, lures and fishing experience to KV_TABLE_ROWS.
 */
#include "data/tables/world/fishing_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_FishingPlaceInfoType);
KV_TABLE_ROWS(kv_FishSpawnInfoType);
KV_TABLE_ROWS(kv_FishInfoType);
KV_TABLE_ROWS(kv_FishingLureInfoType);
KV_TABLE_ROWS(kv_PCFishingExpInfoType);
