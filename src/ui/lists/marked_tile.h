#pragma once

#include "ui/lists/item_renderer.h"

// A tile that keeps whether it is selected.
class MarkedTile : public kv_TileControl {
 public:
  bool isSelect() const final { return selected; }
  void onSelect() override { mark(selected = true); }
  void onRemoveSelect() final { mark(selected = false); }

  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override {
    m_wasSelected = selected;
    return kv_TileControl::OnMouseUp(point, mouse);
  }

 protected:
  // For a button that acts only in a selected row: the tap that selects it does not count. Its click comes a frame
  // after the finger has left, and the list has marked the row then.
  bool wasSelected() const { return m_wasSelected; }
  virtual void mark(bool isSelected) { Set_UIControlVisible("panel_selected", isSelected); }

 private:
  bool m_wasSelected = false;
};
