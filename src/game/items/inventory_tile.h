#pragma once

#include "game/items/item_rows.h"
#include "ui/lists/marked_tile.h"

class kv_Icon;
class kv_ItemIcon;

// A piece of the warehouse in the inventory's list.
class db_InventoryItem final : public ItemRow {
 public:
  using ItemRow::ItemRow;

  bool m_bTempItem = false;    // it waits in the temporary storage
  bool bIsRemoveMode = false;  // its tile has a checkbox, and no details
};

// The first tap selects it, and the next opens its details.
class kv_TileInven final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void OnClick() override;
  void mark(bool isSelected) override;

  kv_Ref<kv_ItemIcon> m_icon;
};

// Tabs of the inventories, whose rows are the values of kv_EInvenTabCategory.
class kv_TileNewCategoryTab final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void mark(bool isSelected) override;
};

class kv_TileCategoryTab final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void mark(bool isSelected) override;

  kv_Ref<kv_Icon> m_icon;
};
