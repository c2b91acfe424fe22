/*
 * Hands the row types of rewards to KV_TABLE_ROWS and turns a reward's key into an id.
 */
#include "data/tables/items/reward_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_MissionRewardExInfoType);
KV_TABLE_ROWS(kv_NormalRewardInfoType);
KV_TABLE_ROWS(kv_DailyRewardInfoType);
KV_TABLE_ROWS(kv_FriendCodeRewardInfoType);

// The category picks the one name table to search; a key is not sought in the others.
int kv_RewardId(int category, std::string_view key) {
  switch (category) {
    case MissionRewardCategoryType::Item:
      return ItemCID::names().value(key);
    case MissionRewardCategoryType::Coupon:
      return CouponCID::names().value(key);
    case MissionRewardCategoryType::Fellow:
      return FellowCID::names().value(key);
    default:
      return 0;
  }
}
