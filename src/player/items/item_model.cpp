/*
 * Keeps the player's items in m_items, while m_byUid points at the same objects for lookup by uid.
 * A full list runs from InitBeginItemList through the update notices to InitEndItemList, which
 * also turns on the flag that lets later notices raise events. Notices of new totals share one
 * template, update, which changes list and index together, recounts the slots and then tells the
 * listeners. The questions at the end read these lists and change nothing.
 */
#include "player/items/item_model.h"

#include <fmt/format.h>

#include <algorithm>
#include <climits>

#include "base/debugger.h"
#include "base/lists/lookup.h"
#include "data/tables/items/item_tables.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"

namespace {

// Stacks come from the wire: their sum stops at the largest number.
int sumOver(std::initializer_list<const kv_ItemList*> lists, auto amountOf) {
  // The sum has 64 bits so that adding cannot overflow before the clamp: two stacks of
  // 2,000,000,000 give 2,147,483,647, not a negative number.
  std::int64_t sum = 0;
  for (const kv_ItemList* const items : lists)
    for (const auto& item : *items) sum += amountOf(*item);
  return int(std::clamp<std::int64_t>(sum, INT_MIN, INT_MAX));
}

kv_ItemBase* firstWith(const kv_ItemList& items, auto value, auto member) {
  const auto found = std::ranges::find(items, value, member);
  return found == items.end() ? nullptr : found->get();
}

}  // namespace

// Rounds up to whole slots: with 100 to a slot, 200 pieces give 199 / 100 + 1 = 2 and 201 give 3.
// A kind that does not stack takes a slot for every piece, and any other negative size takes none.
int kv_SlotsOfStack(const kv_ItemBaseInfoType* row, int stack) {
  if (stack <= 0) return 0;
  if (!row) return 1;
  const int size = row->m_eStack_MaxCNT_Type;
  if (size == ItemStackMaxType::None) return stack;
  return size < 0 ? 0 : (stack - 1) / size + 1;
}

void kv_ItemModel::dispose() {
  InitBeginItemList();
  m_usedSlots = m_maxSlots = m_grantedSlots = 0;
  kv_DataModelBase::dispose();
}

// --- Changes ---

void kv_ItemModel::InitBeginItemList() {
  changed();
  // The list is emptied before its items are disposed, so code that runs inside a dispose() finds
  // m_items empty. m_byUid holds bare pointers to the same items and has to be cleared with them.
  for (const auto& item : std::exchange(m_items, {})) item->dispose();
  m_byUid.clear();
  m_bonuses.clear();
}

// The flag must be on before the next notice, or raiseUpdate would go on withholding its event.
// Both slot numbers start from the answer, replacing whatever the notices of the list worked out.
void kv_ItemModel::InitEndItemList(const CPacket_ITEM_LIST_RES& answer) {
  InitFlagOn();
  kv_UserDB::EquipModel().InitFlagOn();
  m_maxSlots = m_grantedSlots = answer.m_sSlotMaxCount;
  countSlots();  // an empty list may have come without a notice
  DispatchEventWith(kv_EventType_Item::INIT_WAREHOUSE);
  DispatchEventWith(kv_EventType_Item::INIT_EQUIP_STORAGE);
}

// Item is the class to build for a uid that is not held yet. A record's stack replaces the old
// one: 5 held and a record of 3 leave 3, and 0 removes the item. A record of 0 for an unknown uid
// does nothing.
template <class Item, class Record>
void kv_ItemModel::update(const kv_List<Record>& records) {
  for (const Record& record : records) {
    if (kv_ItemBase* const held = GetItem(record.m_uid)) {
      held->setStack(record.m_nstack);
      if (record.m_nstack > 0) continue;
      // The index entry goes at once, though the list is swept after the loop. A later record of
      // the same notice with this uid therefore makes a new item instead of reviving the disposed
      // one.
      m_byUid.erase(record.m_uid);
      held->dispose();
    } else if (record.m_nstack > 0) {
      m_byUid[record.m_uid] = m_items.emplace_back(Item::ConvFrom(record)).get();
      reportIfUnknown(*m_items.back());
    }
  }
  std::erase_if(m_items, [](const auto& item) { return item->IsGone(); });
  countSlots();
  // The limit never shows less than what is used: 100 granted and 103 used give 103, and once the
  // use falls to 98 it is 100 again. That is why the granted number is kept apart.
  m_maxSlots = std::max(m_grantedSlots, m_usedSlots);
  raiseUpdate();
}

void kv_ItemModel::UpdateStackableItemList(const CPacket_UPDATE_ITEM_S_NOTIFY& notice) {
  update<kv_ItemBase>(notice.m_ItemDataVec);
}

void kv_ItemModel::UpdateEquipableItemList(const CPacket_UPDATE_ITEM_W_NOTIFY& notice) {
  update<kv_EquipableItemBase>(notice.m_ItemDataVec);
}

// The bonuses go to the item if it is held here and is equipment, to the equip model, and into
// m_bonuses whatever the uid. The last copy is what GetEquipableItemEffect reads, so it answers
// for items outside the warehouse too.
void kv_ItemModel::UpdateEquipableItemEffectList(const CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY& notice) {
  for (const CItemWEffectData& bonuses : notice.m_ItemDataVec) {
    if (auto* held = dynamic_cast<kv_EquipableItemBase*>(GetItem(bonuses.m_uid))) held->setEffectData(&bonuses);
    kv_UserDB::EquipModel().UpdateEffect(bonuses);
    m_bonuses[bonuses.m_uid] = bonuses;
  }
  raiseUpdate();
}

// Touches no item, and unlike raiseUpdate it does not ask whether the first list has ended.
void kv_ItemModel::RecvResellRemove() {
  countSlots();
  DispatchEventWith(kv_EventType_Item::UPDATE_WAREHOUSE);
}

void kv_ItemModel::UpdateMaxItemSlot(int slots) {
  changed();
  m_maxSlots = m_grantedSlots = slots;
  if (isInitModelData()) DispatchEventWith(kv_EventType_UserStatus::MAX_ITEM_SLOT);
}

void kv_ItemModel::countSlots() {
  m_usedSlots =
      sumOver({&m_items}, [](const kv_ItemBase& item) { return kv_SlotsOfStack(item.itemInfo(), item.stack()); });
}

// The change is counted even while the event is withheld, so open pages still redraw before the
// first list has ended.
void kv_ItemModel::raiseUpdate() {
  changed();
  if (isInitModelData()) DispatchEventWith(kv_EventType_Item::UPDATE_WAREHOUSE);
}

void kv_ItemModel::SetTempStorage(kv_ItemList items) {
  m_tempItems = std::move(items);
  DispatchEventWith(kv_EventType_Item::UPDATE_TEMP_STORAGE);
}

void kv_ItemModel::reportIfUnknown(const kv_ItemBase& item) {
  // insert().second is true only the first time a kind is put in, which keeps the report to one
  // for each kind. Items with a row never reach the set.
  if (!item.itemInfo() && m_unknownKinds.insert(item.itemCID()).second)
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, fmt::format("the item {} has no row", item.itemCID()));
}

// --- Questions ---

kv_ItemBase* kv_ItemModel::GetItem(std::uint32_t uid, bool inWarehouse) const {
  // The index covers the warehouse alone, so the temporary storage is searched from its start.
  if (!inWarehouse) return firstWith(m_tempItems, uid, &kv_ItemBase::itemUID);
  const auto found = m_byUid.find(uid);
  return found == m_byUid.end() ? nullptr : found->second;
}

kv_ItemBase* kv_ItemModel::GetWarehouseItem(int cid) const { return firstWith(m_items, cid, &kv_ItemBase::itemCID); }

kv_ItemBase* kv_ItemModel::GetTempStorageItem(int cid) const {
  return firstWith(m_tempItems, cid, &kv_ItemBase::itemCID);
}

// Adds up both storages: stacks of 40 and 15 in the warehouse and 5 in the temporary one give 60.
int kv_ItemModel::GetItemStackCount(int cid) const {
  return sumOver({&m_tempItems, &m_items},
                 [cid](const kv_ItemBase& item) { return item.itemCID() == cid ? item.stack() : 0; });
}

const CItemWEffectData* kv_ItemModel::GetEquipableItemEffect(std::uint32_t uid) const {
  return kv_ValueAt(m_bonuses, uid);
}

void kv_ItemModel::GetItemByFilter(int storage, const Filter& filter, kv_ItemList& out) const {
  // Any number other than E_WAREHOUSE reads the temporary storage.
  for (const auto& item : storage == kv_EItemStorage::E_WAREHOUSE ? m_items : m_tempItems)
    if (filter(*item)) out.push_back(item);
}

kv_ItemList kv_ItemModel::withRow(const std::function<bool(const kv_ItemBaseInfoType&)>& matches) const {
  kv_ItemList found;
  // The row is tested first because matches takes it by reference. Items without a row are
  // therefore in none of the lists below.
  const auto filter = [&](const kv_ItemBase& item) { return item.itemInfo() && matches(*item.itemInfo()); };
  GetItemByFilter(kv_EItemStorage::E_WAREHOUSE, filter, found);
  return found;
}

kv_ItemList kv_ItemModel::GetEquipItemList(int slotType) const {
  return withRow([=](const kv_ItemBaseInfoType& row) {
    return row.m_eItem_Category == ItemCategoryType::Equipment && row.m_eLink_EquipSlot == slotType;
  });
}

kv_ItemList kv_ItemModel::GetCostumeItemList(int slotType) const {
  return withRow([=](const kv_ItemBaseInfoType& row) {
    return row.m_eItem_Category == ItemCategoryType::Costume && row.m_eLink_EquipSlot == slotType;
  });
}

kv_ItemList kv_ItemModel::GetFishingItemList(int category) const {
  // Any other category gives an empty list, even if the warehouse holds items of it.
  if (category != ItemCategoryType::Fishing_Lure && category != ItemCategoryType::Fishing_Rod) return {};
  return withRow([=](const kv_ItemBaseInfoType& row) { return row.m_eItem_Category == category; });
}
