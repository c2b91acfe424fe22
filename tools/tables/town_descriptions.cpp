/*
 * Turns one building or one fishing place into text, with a line for each level or each fish. Both
 * functions start from an id, follow the ids in its rows to other tables and print names instead
 * of numbers. An id without rows gives an empty text.
 */
#include <fmt/format.h>

#include <vector>

#include "data/data_factory.h"
#include "data/tables/derived_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "tables/descriptions.h"

// What it takes to build each level, a line each.
std::string describeBuilding(int id) {
  std::string lines;
  for (int level = 0; level < kv_BuildTreeCIDListTable::LEVELS; ++level) {
    // A level without a row is left out, so the numbers in the text can jump, for example from 1
    // to 3.
    const auto* row = kv_DataFactory::BuildingLevelInfoData().Get(kv_BuildTreeCIDListTable::INST().Get(id, level));
    if (!row) continue;
    std::vector<std::string> needs;
    if (row->m_nRequire_PCLevel > 0) needs.push_back(fmt::format("player level {}", row->m_nRequire_PCLevel));
    if (row->m_cidRequire_QuestCID > 0) needs.emplace_back(QuestCID::names().name(row->m_cidRequire_QuestCID));
    if (row->m_cidNPC_CID > 0) needs.emplace_back(NPCCID::names().name(row->m_cidNPC_CID));
    lines += fmt::format("level {} needs {}\n", level,
                         needs.empty() ? "nothing" : fmt::format("{}", fmt::join(needs, ", ")));
  }
  return lines;
}

std::string describeFishing(int id) {
  std::string lines;
  // All rows of the place go into one text. A slot whose id has no row in FishInfo is skipped.
  for (const auto* row : kv_DataFactory::FishSpawnInfo().With<&kv_FishSpawnInfoType::m_cidFishingPlaceCID>(id))
    for (const kv_FishType& slot : row->m_vecFish)
      if (const auto* fish = kv_DataFactory::FishInfo().Get(slot.m_cidFishCID))
        lines += fmt::format("{:3} {} of {} to {} mm, likes {}\n", slot.m_nProp, FishCID::names().name(fish->m_cidKey),
                             fish->m_Size.m_nSize_Min, fish->m_Size.m_nSize_Max,
                             ItemCID::names().name(fish->m_Lure.m_eLure_Prefer_CID));
  return lines;
}
