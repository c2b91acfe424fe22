/*
 * Expands KV_TABLE_ROWS for the rows that describe sound ducking.
 */
#include "data/tables/client/sound_ducking_table.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_SoundDuckingInfoType);
