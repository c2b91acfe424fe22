#pragma once

#include "ui/lists/marked_tile.h"

struct kv_ClassInfoType;

// A class that the player may take, or has.
class ClassData final : public kv_IListCollectionData {
 public:
  const kv_ClassInfoType* clsInfo = nullptr;
  bool current = false;
  bool enable = false;  // else its tile is dark
};

// Shows one, with the player's level and experience in it.
class Party_Class_Tile final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;
};
