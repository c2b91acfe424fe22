#pragma once

#include <functional>
#include <map>
#include <set>
#include <vector>

#include "player/items/item.h"
#include "player/items/item_events.h"
#include "player/model_base.h"

struct CPacket_ITEM_LIST_RES;
struct CPacket_UPDATE_ITEM_S_NOTIFY;
struct CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY;
struct CPacket_UPDATE_ITEM_W_NOTIFY;

struct kv_EItemStorage {
  enum : int { E_WAREHOUSE = 1, E_TEMPORARY };
};

using kv_ItemList = std::vector<kv_Ref<kv_ItemBase>>;

// The slots of the warehouse that a stack takes. One of a kind without a row takes one.
int kv_SlotsOfStack(const kv_ItemBaseInfoType* row, int stack);

// The warehouse: all that the player owns and nobody wears, in the order of arrival. Notices carry totals, and an item
// whose stack falls to 0 leaves. They are silent until the first list has ended. ClearAll() leaves the items.
// No message puts anything into the temporary storage.
class kv_ItemModel final : public kv_DataModelBase {
 public:
  static constexpr int TEMP_STORAGE_MAX_SLOT_NUM = 10;

  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;

  // The list comes as notices between these two.
  void InitBeginItemList();
  void InitEndItemList(const CPacket_ITEM_LIST_RES& answer);

  void UpdateStackableItemList(const CPacket_UPDATE_ITEM_S_NOTIFY& notice);
  void UpdateEquipableItemList(const CPacket_UPDATE_ITEM_W_NOTIFY& notice);  // one that is held keeps its sharpness
  void UpdateEquipableItemEffectList(const CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY& notice);
  // Once for a sale: the sell screen calls it, and the hook only when that is not open. The item leaves by its notice.
  void RecvResellRemove();
  void UpdateMaxItemSlot(int slots);

  kv_ItemBase* GetItem(std::uint32_t uid, bool inWarehouse = true) const;
  kv_ItemBase* GetWarehouseItem(int cid) const;  // the first of that kind
  int GetItemStackCount(int cid) const;
  const CItemWEffectData* GetEquipableItemEffect(std::uint32_t uid) const;  // also of one that is worn

  const kv_ItemList& GetWarehouse() const { return m_items; }
  kv_ItemList GetEquipItemList(int slotType) const;
  kv_ItemList GetCostumeItemList(int slotType) const;
  kv_ItemList GetFishingItemList(int category) const;  // lures or rods
  using Filter = std::function<bool(const kv_ItemBase&)>;
  void GetItemByFilter(int storage, const Filter& filter, kv_ItemList& out) const;  // appends

  int GetWareHouseItemCount() const { return int(m_items.size()); }
  int GetWarehouseSlotSize() const { return m_usedSlots; }
  int GetWarehouseMaxSlotSize() const { return m_maxSlots; }

  void SetTempStorage(kv_ItemList items);
  const kv_ItemList& GetTempStorage() const { return m_tempItems; }
  kv_ItemBase* GetTempStorageItem(int cid) const;
  int GetTempStorageItemCount() const { return int(m_tempItems.size()); }
  int GetTempStorageSlotSize() const { return 0; }
  int GetTempStorageMaxSlotSize() const { return TEMP_STORAGE_MAX_SLOT_NUM; }

  void reportIfUnknown(const kv_ItemBase& item);  // once for each kind that has no row

 private:
  template <class Item, class Record>
  void update(const kv_List<Record>& records);
  void countSlots();
  void raiseUpdate();
  kv_ItemList withRow(const std::function<bool(const kv_ItemBaseInfoType&)>& matches) const;

  kv_ItemList m_items, m_tempItems;
  std::map<std::uint32_t, kv_ItemBase*> m_byUid;
  std::map<std::uint32_t, CItemWEffectData> m_bonuses;
  std::set<int> m_unknownKinds;
  int m_usedSlots = 0, m_maxSlots = 0;
  int m_grantedSlots = 0;  // the server may give more than these hold
};
