/*
 * Declares the craft list's row and its tile; the row points to a recipe it doesn't own, and the
 * store sets both flags.
 */
#pragma once

#include "ui/lists/marked_tile.h"

struct kv_CraftInfoType;

struct CraftData {
  const kv_CraftInfoType* craft = nullptr;
  bool is_new = false, is_can = false;
};

// A recipe. Only the selected tile's button crafts.
class StoreCraft_Item_Tile final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;
  void onSelect() override;

 private:
  void InitializedCall() override;
  const kv_CraftInfoType* recipe() const;
  void askToCraft();
};
