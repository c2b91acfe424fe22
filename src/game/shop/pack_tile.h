#pragma once

#include "ui/lists/item_renderer.h"

// A pack of premium currency in the store's list: what it gives, and a button with its price that buys just that pack.
// Its item is a ProductInfo.
class kv_TileStoneChargeItem final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
};
