/*
 * Instantiates the function that makes tables of kv_StorySceneInfoType rows.
 */
#include "data/story_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_StorySceneInfoType);
