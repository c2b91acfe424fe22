#pragma once

#include "ui/lists/marked_tile.h"

// A rod or lure in the popup that changes them, a db_CostumeEquip. It is grey below the fishing level that it needs.
class kv_TileFishingEquip final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;
  void onSelect() override;
};
