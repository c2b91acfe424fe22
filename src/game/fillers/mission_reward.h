#pragma once

#include <cstdint>
#include <string_view>

class kv_CoreControl;
class kv_ItemIcon;
struct kv_CouponInfoType;
struct kv_FellowNPCInfoType;
struct kv_ItemBaseInfoType;

// What a mission's reward is. The tables name it by a MissionRewardCategoryType and a key among the items, coupons or
// fellows.
//   const MissionReward reward = MissionReward::find(slot.m_eReward_Category, slot.m_RewardCID);
//   if (reward) icon.setCategory(reward.iconCategory()), icon.setIndex(reward.iconIndex);
struct MissionReward {
  static MissionReward find(int category, std::string_view key);
  static MissionReward find(int category, int cid);  // as the servers name it
  // What achievements, presents and the login give: a PresentType and such a key. Amounts have only an icon.
  static MissionReward ofPresent(int presentType, std::string_view key);
  static MissionReward ofPresent(int presentType, int cid);

  int category = 0;
  int cid = 0;  // of a key: 0 for "None" and for other categories, -1 for one that its table lacks

  // The row of its category; the other two are null.
  const kv_ItemBaseInfoType* item = nullptr;
  const kv_FellowNPCInfoType* fellow = nullptr;
  const kv_CouponInfoType* coupon = nullptr;
  explicit operator bool() const { return item || fellow || coupon; }

  int iconType = 0, iconIndex = 0;  // an IconType; a fellow's index is its id
  std::string_view iconCategory() const;
  int grade = 0;            // an item's grade or a fellow's rarity
  int element() const;      // an item's, else 0
  bool canUpgrade() const;  // an item that has a recipe for it
  std::uint32_t nameTid() const;

  void show(kv_ItemIcon& slot, int count) const;

  void showDetail(kv_CoreControl* target) const { showDetail(target, category, cid); }
  // Of an item or a fellow; coupons have none.
  static void showDetail(kv_CoreControl* target, int category, int cid);
};
