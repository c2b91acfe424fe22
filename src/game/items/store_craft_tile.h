/*
 * Declares a list tile for a recipe, and its data: a plain pointer to the recipe and two flags.
 * Losing the selection goes through mark(false), and isSelect reads the selected flag.
 */
#pragma once

#include "ui/lists/item_renderer.h"

struct kv_CraftInfoType;

struct CraftData {
  const kv_CraftInfoType* craft = nullptr;
  bool is_new = false, is_can = false;
};

// A recipe. Only the selected tile's button crafts.
class StoreCraft_Item_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  bool isSelect() const override { return selected; }
  void onSelect() override;
  void onRemoveSelect() override { mark(false); }

 private:
  void InitializedCall() override;
  const kv_CraftInfoType* recipe() const;
  void mark(bool isSelected);
  void askToCraft();
};
