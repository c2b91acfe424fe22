#pragma once

#include <cstdint>

// The ids of what the virtual server makes, and of the fellows that screens show. None is given twice in a run.
namespace vs_UIDUtil {

inline constexpr std::uint32_t MISSION_SYSTEM_UID = 0;
inline constexpr std::uint32_t MISSION_SECTOR_BEGIN = 0x70000000;  // plus the sector's index
inline constexpr std::uint32_t MISSION_STAGE_BEGIN = 0x80000000;
inline constexpr std::uint32_t MISSION_STAGE_UID = 0x80000001;

std::uint32_t NextEmptyUID();
void ReserveUserUID(std::uint32_t uid);  // the player's, which is stepped over
inline void ReleaseUID(std::uint32_t) {}
void reset();  // as at the start of a run

}  // namespace vs_UIDUtil
