/*
 * Applies KV_TABLE_ROWS to the story scene row, with the table reader included.
 */
#include "data/tables/world/story_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_StorySceneInfoType);
