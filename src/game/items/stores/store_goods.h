#pragma once

#include <string>

#include "data/tables/items/store_tables.h"

class kv_CoreControl;
class kv_ItemIcon;
struct kv_FellowNPCInfoType;
struct kv_ItemBaseInfoType;

// What a row of a store sells: an item or a fellow. At most one of the two rows is there.
struct SoldThing {
  explicit SoldThing(const kv_StoreGoodsInfoType& goods);

  bool exists() const { return item || fellow; }
  const std::string& name() const;
  void show(kv_ItemIcon& icon) const;
  void openDetails(kv_CoreControl* tapped) const;

  const kv_ItemBaseInfoType* item = nullptr;
  const kv_FellowNPCInfoType* fellow = nullptr;
  int count = 0;
};
