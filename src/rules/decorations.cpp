/*
 * Links items and props by the prop name in the item's row or the item cid in the prop's.
 */
#include "rules/decorations.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/building_tables.h"

int kv_PropOfItem(const kv_ItemBaseInfoType& item) { return PropCID::names().value(item.m_ChangeData_Link); }

int kv_ItemOfProp(const kv_PropInfoType& prop) {
  if (prop.m_cidItemChangeCID > 0) return prop.m_cidItemChangeCID;
  // Without a cid of its own, the prop gets the first item whose link names it.
  const auto& items = kv_DataFactory::ItemBaseInfo();
  const auto item = std::ranges::find(items, int(prop.m_cidKey), kv_PropOfItem);
  return item == items.end() ? 0 : int(item->m_cidKey);
}
