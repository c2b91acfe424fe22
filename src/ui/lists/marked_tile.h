#pragma once

#include "ui/lists/item_renderer.h"

// A tile that keeps whether it is selected.
class MarkedTile : public kv_TileControl {
 public:
  bool isSelect() const final { return selected; }
  void onSelect() override { mark(selected = true); }
  void onRemoveSelect() final { mark(selected = false); }

 protected:
  virtual void mark(bool isSelected) { Set_UIControlVisible("panel_selected", isSelected); }
};
