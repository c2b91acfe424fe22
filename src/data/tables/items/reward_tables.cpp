#include "data/tables/items/reward_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_MissionRewardExInfoType);
KV_TABLE_ROWS(kv_NormalRewardInfoType);
KV_TABLE_ROWS(kv_DailyRewardInfoType);
KV_TABLE_ROWS(kv_FriendCodeRewardInfoType);
