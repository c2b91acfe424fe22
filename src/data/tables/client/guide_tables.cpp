/*
 * Expands KV_TABLE_ROWS for the rows of guide groups and guide steps.
 */
#include "data/tables/client/guide_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_InformationGroupInfoType);
KV_TABLE_ROWS(kv_InformationInfoType);
