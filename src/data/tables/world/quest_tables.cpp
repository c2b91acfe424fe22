/*
 * Applies KV_TABLE_ROWS to the quest and achievement rows, one line each.
 */
#include "data/tables/world/quest_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_QuestInfoType);
KV_TABLE_ROWS(kv_AchievementInfoType);
