/*
 * Answers what the player wears and gives the accessories their places. wornItems() is the base
 * for the slot questions: it drops entries without an item or item info, so they can read
 * slotType() unchecked. The places live in the equip model, where giveAccessoriesPlaces() sets
 * them and wornInSlot() reads them.
 */
#include "game/items/worn_items.h"

#include <algorithm>

#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_icon.h"
#include "player/items/equip_helper.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"

std::vector<kv_Ref<kv_EquipItemBase>> wornItems() {
  std::vector<kv_Ref<kv_EquipItemBase>> worn;
  for (const auto& item : kv_UserDB::EquipModel().GetEquipItemList(kv_UserDB::UserStatusModel().UID(), true))
    if (item && item->itemInfo()) worn.push_back(item);
  return worn;
}

bool isWorn(std::uint32_t itemUid) {
  const kv_EquipItemBase* const item = kv_UserDB::EquipModel().GetEquipItem(itemUid, true);
  return item && item->equipOwnerUID() == kv_UserDB::UserStatusModel().UID();
}

kv_Ref<kv_EquipItemBase> wornInSlot(int slotKind, int place) {
  for (const auto& item : wornItems()) {
    if (int(item->slotType()) != slotKind) continue;
    const int itsPlace = kv_UserDB::EquipModel().GetAccessorySlotPos(item->itemUID());
    // A place of -1 means none yet and fits whatever place is asked for. With the places 0 and 1
    // given, a search for place 1 passes over the first item and finds the second.
    if (itsPlace == -1 || itsPlace == place) return item;
  }
  return nullptr;
}

bool canWearOneMore(int slotKind) {
  const auto isInSlot = [&](const auto& item) { return int(item->slotType()) == slotKind; };
  return std::ranges::count_if(wornItems(), isInSlot) <
         qd_EquipHelper::placesFor(kv_UserDB::UserStatusModel().CID(), slotKind);
}

bool wearsBluntItem(int category) {
  const auto worn = kv_UserDB::EquipModel().GetEquipItemList(kv_UserDB::UserStatusModel().UID());
  return std::ranges::any_of(worn, [category](const auto& item) {
    const kv_ItemBaseInfoType* const row = item ? item->itemInfo() : nullptr;
    // A sharpness value of 0 marks an item that does not wear, so a Sharpness() of 0 does not make
    // it blunt.
    return row && row->m_eItem_Category == category && row->m_nSharpness_Value > 0 && item->Sharpness() <= 0;
  });
}

void giveAccessoriesPlaces() {
  kv_EquipModel& equipment = kv_UserDB::EquipModel();
  std::array<bool, kv_WornItem::ACCESSORIES> isTaken{};
  std::vector<std::uint32_t> homeless;
  for (const auto& item : wornItems()) {
    if (item->slotType() != ItemEquipSlotType::Accessory) continue;
    // No place, -1, becomes the largest size_t and fails the range test below.
    const auto place = std::size_t(equipment.GetAccessorySlotPos(item->itemUID()));
    if (place < isTaken.size() && !isTaken[place]) isTaken[place] = true;
    else homeless.push_back(item->itemUID());
  }
  // This takes a second pass, so that no homeless item gets a place that a later one holds. With
  // three places, items at 0, 0 and -1 end up at 0, 1 and 2.
  for (const std::uint32_t uid : homeless) {
    bool* const free = std::ranges::find(isTaken, false);
    equipment.SetAccessorySlotPos(uid, int(free - isTaken.begin()));
    *free = true;
  }
}

void showInFrame(kv_ItemIcon& icon, kv_CoreControl& frame, const kv_ItemBase* item) {
  icon.Set_ItemBase(item);
  icon.setVisible(item != nullptr);
  frame.setVisible(!item);
}
