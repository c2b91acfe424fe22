/*
 * Turns a reward's category and key, or a present's type and key, into one MissionReward that
 * screens can draw without knowing which table it came from. Both kinds of lookup end in the find
 * that takes a number, which fetches the row and copies out its icon and grade. The other methods
 * then branch on which row pointer is set. Amounts of currency and points set no row, so they test
 * as false and yet have an icon to draw.
 */
#include "game/fillers/mission_reward.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/world_types.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/tables/items/reward_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "ui/controls/icon.h"

using Category = MissionRewardCategoryType;

MissionReward MissionReward::find(int category, std::string_view key) {
  return find(category, kv_RewardId(category, key));
}

// The category and id are kept even when the table has no such row. The result then tests as false
// and its icon and grade stay 0, though showDetail still passes the id on.
MissionReward MissionReward::find(int category, int cid) {
  MissionReward reward{.category = category, .cid = cid};
  if (category == Category::Item) {
    reward.item = kv_DataFactory::ItemBaseInfo().Get(cid);
    if (const auto* row = reward.item)
      reward.iconType = row->m_eIconType, reward.iconIndex = row->m_nIconIndex, reward.grade = row->m_eItem_Grade;
  } else if (category == Category::Fellow) {
    reward.fellow = kv_DataFactory::Fellow().Get(cid);
    // Unlike the other two, a fellow's icon index is the fellow's id and not a number from the
    // row.
    if (const auto* row = reward.fellow)
      reward.iconType = row->m_Icon.m_eIconType, reward.iconIndex = cid, reward.grade = row->m_eFellow_Rarity;
  } else if (category == Category::Coupon) {
    // Coupons have no grade, so that stays 0.
    reward.coupon = kv_DataFactory::CouponInfo().Get(cid);
    if (const auto* row = reward.coupon)
      reward.iconType = row->m_Icon_Info.m_eIconType, reward.iconIndex = row->m_Icon_Info.m_nIconIndex;
  }
  return reward;
}

// Name is either a text key or a number, and overload resolution picks the matching find. That way
// both forms of ofPresent share one switch.
template <class Name>
static MissionReward presentOf(int presentType, Name name) {
  // Only the icon is filled in. Category and id stay 0, so showDetail does nothing for an amount.
  const auto amount = [](int icon) { return MissionReward{.iconType = IconType::ETC_64, .iconIndex = icon}; };
  switch (presentType) {
    case PresentType::Item:
      return MissionReward::find(Category::Item, name);
    case PresentType::Coupon:
      return MissionReward::find(Category::Coupon, name);
    case PresentType::Fellow:
      return MissionReward::find(Category::Fellow, name);
    case PresentType::Brem:
      return amount(kv_ConstVars::COMMON_ICON_BREM);
    case PresentType::VudezeDurozud:
      return amount(kv_ConstVars::COMMON_ICON_CASH);
    case PresentType::FriendPoint:
      return amount(kv_ConstVars::COMMON_ICON_FP);
  }
  // A type that is not listed gives an empty reward: no row, and icon type and index 0.
  return {};
}

MissionReward MissionReward::ofPresent(int presentType, std::string_view key) { return presentOf(presentType, key); }
MissionReward MissionReward::ofPresent(int presentType, int cid) { return presentOf(presentType, cid); }

std::string_view MissionReward::iconCategory() const { return kv_IconCategoryName(iconType); }

// The equipment effects row has the same id as the item and wins where it exists, even if its
// element is None. Only an item without such a row falls back on the element that it requires.
int MissionReward::element() const {
  if (!item) return ElementalType::None;
  const auto* const effects = kv_DataFactory::ItemEquipmentEffectInfo().Get(item->m_cidKey);
  return effects ? effects->m_eElemental_Type : item->m_eRequire_Elemental;
}

// Structures and materials are refused even when their row names a recipe.
bool MissionReward::canUpgrade() const {
  return item && !isStructureOrMaterial(*item) && item->m_cidItem_UpgradeRecipe != 0;
}

std::uint32_t MissionReward::nameTid() const {
  if (item) return std::uint32_t(item->m_nName_TID);
  if (fellow) return std::uint32_t(fellow->m_Text_Info.m_nName_TID);
  return coupon ? std::uint32_t(coupon->m_nNameTID) : 0;
}

// A fellow fills the slot by itself, and the count is ignored. Otherwise the item is set first,
// null or not. For a coupon or an amount the icon, index and stack number are then written by
// hand, since there is no item row to take them from.
void MissionReward::show(kv_ItemIcon& slot, int count) const {
  if (fellow) return slot.Set_FellowInfo(fellow);
  slot.Set_ItemType(item, count);
  if (item) return;
  slot.setCategory(iconCategory());
  slot.setIndex(iconIndex);
  slot.stack = count;
  slot.SetVisibleStackNum(true);
}

// The target matters only for items; a fellow's details open without it.
void MissionReward::showDetail(kv_CoreControl* target, int category, int cid) {
  if (category == Category::Item) ItemDetailViewHelper::Show(target, cid);
  if (category == Category::Fellow) ItemDetailViewHelper::ShowFellowInfo(cid);
}
