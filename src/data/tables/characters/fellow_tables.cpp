/*
 * Applies KV_TABLE_ROWS to the row type that describes a fellow.
 */
#include "data/tables/characters/fellow_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_FellowNPCInfoType);
