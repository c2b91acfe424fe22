/*
 * Keeps the list of worn items, with no uid twice and no real position held twice. EquipItem()
 * keeps that rule by removing whatever clashes before it appends the new item.
 */
#include "world/actors/equip_item_status.h"

#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "world/actors/actor_entity.h"

kv_WornItem kv_WornItem::of(int itemCid, std::uint32_t uid) {
  return {uid, kv_DataFactory::ItemBaseInfo().Get(itemCid)};
}

bool kv_EquipItemStatus::EquipItem(kv_WornItem item) {
  if (!item.row) return false;
  // Comes before the position is chosen, so that an accessory put on again can have its old place:
  // alone at 13, it gets 13 again and not 14.
  UnEquipItem(item.uid);
  if (item.position == kv_WornItem::NO_POSITION) item.position = positionFor(*item.row);
  // The uid is passed by value, so it outlives the entry that before points to.
  if (const kv_WornItem* before = itemAt(item.position)) UnEquipItem(before->uid);
  m_items.push_back(item);
  return true;
}

bool kv_EquipItemStatus::UnEquipItem(std::uint32_t itemUid) {
  return std::erase_if(m_items, [&](const kv_WornItem& item) { return item.uid == itemUid; }) > 0;
}

const kv_WornItem* kv_EquipItemStatus::GetEquipItem(std::uint32_t itemUid) const {
  const auto item = std::ranges::find(m_items, itemUid, &kv_WornItem::uid);
  return item == m_items.end() ? nullptr : &*item;
}

const kv_WornItem* kv_EquipItemStatus::GetEquipSlotItem(int slot, int index) const {
  if (slot != ItemEquipSlotType::Accessory) return index == 0 ? itemAt(slot) : nullptr;
  // Index 0 is position 13, index 2 is position 15.
  return index >= 0 ? itemAt(kv_WornItem::FIRST_ACCESSORY + index) : nullptr;
}

const kv_WornItem* kv_EquipItemStatus::itemAt(int position) const {
  const auto item = std::ranges::find(m_items, position, &kv_WornItem::position);
  // Items without a position all carry NO_POSITION, so a match on that value must not count as a
  // found place.
  return item == m_items.end() || position == kv_WornItem::NO_POSITION ? nullptr : &*item;
}

int kv_EquipItemStatus::positionFor(const kv_ItemBaseInfoType& row) const {
  if (row.m_eLink_EquipSlot != ItemEquipSlotType::Accessory) return row.m_eLink_EquipSlot;
  // Takes the lowest gap: with 13 and 15 held, the answer is 14.
  for (int position = kv_WornItem::FIRST_ACCESSORY; position < kv_WornItem::POSITIONS; ++position)
    if (!itemAt(position)) return position;
  return kv_WornItem::NO_POSITION;
}

// Dresses the actor from scratch, which reads items() again, so one call is enough after several
// changes.
void kv_EquipItemStatusRes::InvalidateItemRes() { m_actor.dress(); }
