/*
 * Gives the two information row types their part as tables.
 */
#include "data/guide_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_InformationGroupInfoType);
KV_TABLE_ROWS(kv_InformationInfoType);
