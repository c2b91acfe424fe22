#pragma once

#include "ui/lists/item_renderer.h"

struct kv_ClassInfoType;

// A class that the player may take, or has.
class ClassData final : public kv_IListCollectionData {
 public:
  const kv_ClassInfoType* clsInfo = nullptr;
  bool current = false;
  bool enable = false;  // else its tile is dark
};

// Shows one, with the player's level and experience in it.
class Party_Class_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void onSelect() override { Set_UIControlVisible("panel_selected", true); }
  void onRemoveSelect() override { Set_UIControlVisible("panel_selected", false); }
};
