/*
 * Sets up the table rows for tips, errors and instant chatting.
 */
#include "data/message_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_LoadingTipInfoType);
KV_TABLE_ROWS(kv_ErrorMessageInfoType);
KV_TABLE_ROWS(kv_InstantChattingInfoType);
