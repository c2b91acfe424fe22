#pragma once

#include <cstdint>

// The ids of the virtual server's entities, from which screens also take those of the figures that they show. None is
// given twice in a run.
namespace vs_UIDUtil {

inline constexpr std::uint32_t MISSION_SYSTEM_UID = 0;             // as a sender; for a sector: the whole mission
inline constexpr std::uint32_t MISSION_SECTOR_BEGIN = 0x70000000;  // sector i of the zone has this plus i
inline constexpr std::uint32_t MISSION_STAGE_BEGIN = 0x80000000;
inline constexpr std::uint32_t MISSION_STAGE_UID = 0x80000001;

std::uint32_t NextEmptyUID();
void ReserveUserUID(std::uint32_t uid);  // it is never given out
inline void ReleaseUID(std::uint32_t) {}

void reset();

}  // namespace vs_UIDUtil
