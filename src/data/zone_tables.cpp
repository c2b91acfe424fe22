/*
 * Applies KV_TABLE_ROWS to the zone row and the portal row.
 */
#include "data/zone_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_ZoneExInfoType);
KV_TABLE_ROWS(kv_PortalInfoType);
