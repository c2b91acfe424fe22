/*
 * Applies KV_TABLE_ROWS to the mission row, with the table reader included.
 */
#include "data/tables/world/mission_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_MissionExInfoType);
