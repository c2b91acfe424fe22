#pragma once

#include <cstdint>

#include "data/tables/items/item_tables.h"

// What it costs to make an item as sharp as new. It can be sharper than that, after a repair with a bonus.
inline bool kv_CanRepair(const kv_ItemBaseInfoType& item, int sharpness) { return sharpness < item.m_nSharpness_Value; }

inline std::int64_t kv_RepairPrice(const kv_ItemBaseInfoType& item, int sharpness) {
  return item.m_nSharpness_BasePrice +
         std::int64_t(item.m_nSharpness_PointPrice) * (std::int64_t(item.m_nSharpness_Value) - sharpness);
}
