#pragma once

#include <algorithm>
#include <limits>
#include <optional>

#include "data/tables/items/item_tables.h"
#include "data/tables/items/store_tables.h"

// What a store pays for one unit of an item, at least 1: its bonus is a percentage of the full price. None when the
// store has no bonus for that kind.
inline std::optional<int> kv_ResaleBonusPrice(const kv_StoreInfoType& store, const kv_ItemBaseInfoType& item) {
  const auto& bonuses = store.m_vecResellBonus_Type;
  const auto bonus =
      std::ranges::find(bonuses, item.m_eItem_Category, &kv_ResellBonusType::m_eResellBonus_ItemCategory);
  if (bonus == bonuses.end()) return std::nullopt;
  const double price = item.m_nPrice_Buy * (bonus->m_fReselBonus_Value * 0.01);  // in this order: 28 for 29 % of 100
  return int(std::clamp(price, 1.0, double(std::numeric_limits<int>::max())));
}

// Without a bonus it is the full price.
inline int kv_ResalePrice(const kv_StoreInfoType& store, const kv_ItemBaseInfoType& item) {
  return kv_ResaleBonusPrice(store, item).value_or(std::max(item.m_nPrice_Buy, 1));
}
