#pragma once

#include <algorithm>
#include <span>

#include "base/maths/geometry.h"
#include "data/record.h"

// The player's home town.

struct CHometownMainData {
  int m_sLevel = 0;
  int m_nExp = 0;
  ZoneCID m_MainZoneCID;
};

struct CHometownBuildingData {
  std::uint32_t m_PropUID = 0;
  BuildingLevelCID m_BuildingLevelCID;  // its row tells the building, its level and its place
};

struct CHometownNPCData {
  std::uint32_t m_NPCUID = 0;
  NPCCID m_NPCCID;
};

// A decoration.
struct CHometownAdornmentData {
  std::uint32_t m_PropUID = 0;
  PropCID m_PropCID;
  kv_Point m_vPos;
};

// Of the next building. No message carries it: both ends count the buildings, and pass over what is taken, also by a
// decoration.
inline std::uint32_t kv_NextBuildingUid(std::span<const CHometownBuildingData> buildings,
                                        std::span<const CHometownAdornmentData> decorations) {
  auto uid = std::uint32_t(buildings.size() + 1);
  while (std::ranges::count(buildings, uid, &CHometownBuildingData::m_PropUID) > 0 ||
         std::ranges::count(decorations, uid, &CHometownAdornmentData::m_PropUID) > 0)
    ++uid;
  return uid;
}

// An item that a command uses up.
struct CHometownItemData {
  ItemCID m_cid;
  std::uint32_t m_uid = 0;
  int m_nCount = 0;
};
