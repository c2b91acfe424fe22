#pragma once

#include <functional>
#include <string_view>

#include "game/fillers/mission_reward.h"

class kv_CoreLayerUI;
struct kv_AchievementInfoType;
struct kv_AchievementRewardType;

// What an achievement brings: an item, a coupon, a fellow, or an amount of something that has no row.
struct AchievementReward {
  explicit AchievementReward(const kv_AchievementRewardType& reward);
  explicit operator bool() const { return thing.iconType != 0; }  // false: its type or its row is unknown

  MissionReward thing;
  int number;
};

// Shows the rewards in the four places of a layout, and hides the rest. A tap on an item or a fellow tells all about
// it.
struct AchievementRewardPlaces {
  static constexpr int COUNT = 4;

  std::string_view group, icon;  // their ids, before the place's number
  std::function<void(int place, const AchievementReward&)> write;

  void show(kv_CoreLayerUI& layout, const kv_AchievementInfoType& achievement) const;
};
