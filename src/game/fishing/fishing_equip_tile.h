#pragma once

#include "ui/lists/item_renderer.h"

// A rod or lure in the popup that changes them, a db_CostumeEquip. It is grey below the fishing level that it needs.
class kv_TileFishingEquip final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  bool isSelect() const override { return selected; }
  void onSelect() override;
  void onRemoveSelect() override { mark(false); }

 private:
  void mark(bool isSelected);
};
