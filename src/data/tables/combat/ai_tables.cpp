/*
 * Expands KV_TABLE_ROWS for the rows of triggers, their groups and event functions.
 */
#include "data/tables/combat/ai_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_EventTriggerExInfoType);
KV_TABLE_ROWS(kv_AIEventGroupInfoType);
KV_TABLE_ROWS(kv_EventFuncExInfoType);
