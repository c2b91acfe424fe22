#pragma once

#include "ui/lists/item_renderer.h"

// A tab of a store.
struct CategoryData {
  int type = 0;
  std::string name;
  bool active = false;  // it is the current one
};

class Store_Category_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
};
