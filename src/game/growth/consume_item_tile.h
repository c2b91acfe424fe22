#pragma once

#include "ui/lists/item_renderer.h"

// An item that a growth step takes, and how many of it there are.
class db_ConsumeItem final : public kv_IListCollectionData {
 public:
  db_ConsumeItem(int item, int has, int needs) : consumeItem(item), hasCount(has), needCount(needs) {}
  int consumeItem, hasCount, needCount;  // the first: 0 for none
};

// Shows one, as "12 / 3". Its button opens the item's details.
class Party_Consume_Item_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void showDetail();
};
