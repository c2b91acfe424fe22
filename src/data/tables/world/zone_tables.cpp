/*
 * Applies KV_TABLE_ROWS to the zone and portal rows, one line each.
 */
#include "data/tables/world/zone_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_ZoneExInfoType);
KV_TABLE_ROWS(kv_PortalInfoType);
