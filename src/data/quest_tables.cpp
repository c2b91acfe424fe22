/*
 * Sets up the rows of the quest and achievement tables.
 */
#include "data/quest_tables.h"

#include "data/table_reader.h"

KV_TABLE_ROWS(kv_QuestInfoType);
KV_TABLE_ROWS(kv_AchievementInfoType);
