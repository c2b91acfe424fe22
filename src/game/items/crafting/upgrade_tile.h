#pragma once

#include "player/items/item.h"
#include "ui/lists/marked_tile.h"

// One of the player's items that can be upgraded. Its document's first event form chooses it, its second shows its
// details.
class kv_TileItemUpgrade final : public MarkedTile {
 public:
  struct Row {
    kv_Ref<kv_ItemBase> item;
    bool equiped = false;
    kv_Call<kv_TileItemUpgrade&> func_select;
    bool selected = false;  // it is the one to be upgraded
  };

  void setData(kv_ListItem item) override;
  std::uint32_t itemUID() const { return item() ? item()->itemUID() : 0; }

 private:
  void InitializedCall() override;
  const kv_ItemBase* item() const;
  void fill();
  void choose();
};
