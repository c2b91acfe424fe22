#pragma once

#include <gtest/gtest.h>

#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/user_db.h"

// The sample's items by their keys, and the player's as texts that a test can compare whole.

// The uids of the veteran's gear. The first two are worn.
constexpr std::uint32_t NOTCHED_SWORD = 101, COPPER_RING = 102, BROOK_SWORD = 103, STRAW_HAT = 104;

inline ItemCID itemNamed(std::string_view key) {
  const int cid = ItemCID::names().value(key);
  EXPECT_GT(cid, 0) << "there is no item " << key;
  return cid;
}

inline int held(std::string_view key) { return kv_UserDB::ItemModel().GetItemStackCount(itemNamed(key)); }

// "1x12 103x1 ": uid and stack.
inline std::string shown(const kv_ItemList& items) {
  std::string text;
  for (const auto& item : items) text += std::to_string(item->itemUID()) + "x" + std::to_string(item->stack()) + " ";
  return text;
}

// "1:101 13:102 ": position and uid.
inline std::string wornBy(std::uint32_t owner) {
  std::string text;
  for (const kv_WornItem& item : kv_UserDB::EquipModel().wornItems(owner))
    text += std::to_string(item.position) + ":" + std::to_string(item.uid) + " ";
  return text;
}

inline std::vector<int> itemSkillsOf(std::uint32_t owner) {
  std::vector<int> skills;
  kv_UserDB::EquipModel().ForEachEquipItemSkill(owner, [&](int skill) { return skills.push_back(skill), true; });
  return skills;
}
