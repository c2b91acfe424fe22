/*
 * Instantiates the function that makes tables of kv_SoundDuckingInfoType rows.
 */
#include "data/sound_ducking_table.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_SoundDuckingInfoType);
