/*
 * Expands KV_TABLE_ROWS for the rows of tips, error messages and chat phrases.
 */
#include "data/tables/client/message_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_LoadingTipInfoType);
KV_TABLE_ROWS(kv_ErrorMessageInfoType);
KV_TABLE_ROWS(kv_InstantChattingInfoType);
