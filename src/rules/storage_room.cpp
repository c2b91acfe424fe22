/*
 * Offers the next storage level by comparing two neighbouring rows of one table; the two callers
 * differ only in the columns they pass.
 */
#include "rules/storage_room.h"

#include "data/data_factory.h"
#include "data/tables/characters/player_tables.h"

namespace {

using Level = kv_CostGrowthPointInfoType;

// The rows count their slots from the start.
std::optional<StorageRoom> nextRoom(int level, int Level::*price, int Level::*slots) {
  const auto& levels = kv_DataFactory::CostGrowthPointInfo();
  const auto *const now = levels.Get(level), *const next = levels.Get(level + 1);
  if (!next) return std::nullopt;
  // With 30 slots at this level and 35 at the next, slots is 5; with no row for this level, it is
  // 35.
  return StorageRoom{next->*price, next->*slots - (now ? now->*slots : 0)};
}

}  // namespace

std::optional<StorageRoom> nextFellowRoom(int storageLevel) {
  return nextRoom(storageLevel, &Level::m_nFel_Limit_Price, &Level::m_nFel_Limit_Increase_Value);
}

std::optional<StorageRoom> nextWarehouseRoom(int storageLevel) {
  return nextRoom(storageLevel, &Level::m_nItemSlot_Limit_Price, &Level::m_nItemSlot_Limit_Increase_Value);
}
