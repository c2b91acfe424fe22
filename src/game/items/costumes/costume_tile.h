#pragma once

#include "player/items/item.h"
#include "ui/lists/marked_tile.h"

class kv_ItemIcon;
class kv_TextLabel;

// One unit of an item that the player could put on, or a lure.
class db_CostumeEquip final : public kv_IListCollectionData {
 public:
  db_CostumeEquip(int itemCid, std::uint32_t itemUid);

  const kv_Ref<kv_EquipableItemBase> item;  // the row's own, not the model's
  const kv_ItemBaseInfoType* itemInfo() const { return item->itemInfo(); }
  std::uint32_t itemUID() const { return item->itemUID(); }

  bool isCanEquip = true;  // at once, into an empty slot
  bool isEquiped = false;
};

// Shows one, with the requirements that the player does not meet in their own colour. A tap on its icon opens its
// details.
class kv_TileCostumeList final : public MarkedTile {
 public:
  kv_TileCostumeList();

  void setData(kv_ListItem item) override;
  void onSelect() override;

 private:
  ~kv_TileCostumeList() override;
  void InitializedCall() override;
  void fillClass(int classCid);
  void mark(bool isSelected) override;
  void showDetails();

  kv_Ref<kv_ItemIcon> m_icon;
  kv_Ref<kv_TextLabel> m_classCaption, m_className, m_level;
  kv_ColorMatrix m_iconColor;  // as the document has it
};
