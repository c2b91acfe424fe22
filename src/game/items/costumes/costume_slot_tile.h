#pragma once

#include "player/items/item.h"
#include "ui/lists/item_renderer.h"

class kv_ItemIcon;

// One slot of the equipment screen. The functions take its kind and, for an accessory, its place.
class db_CostumeSlot final : public kv_IListCollectionData {
 public:
  using Open = kv_Call<int, int>;

  db_CostumeSlot(int slotKind, Open add, Open change)
      : slotKind(slotKind), add(std::move(add)), change(std::move(change)) {}

  const int slotKind;  // an ItemEquipSlotType
  const Open add, change;
};

// Shows the item in the slot, or an empty frame, with the button that fits. A tap on the icon opens the item's details.
class kv_TileCostumeEquipSlot final : public kv_TileControl {
 public:
  kv_TileCostumeEquipSlot();

  void setData(kv_ListItem item) override;

 private:
  ~kv_TileCostumeEquipSlot() override;
  void InitializedCall() override;
  int place() const;  // of an accessory, else -1
  void open(const db_CostumeSlot::Open db_CostumeSlot::*list);

  kv_Ref<kv_ItemIcon> m_icon;
  kv_Ref<kv_EquipItemBase> m_worn;
};
using kv_TileAccessoryEquipSlot = kv_TileCostumeEquipSlot;
