#pragma once

#include <cstdint>

// The requests that end a mission or leave its room. None is sent yet.
namespace kv_MissionHelper {

inline void Send_RewardReq(std::uint32_t /*missionCid*/) {}
inline void Send_MISSION_RETIRE_REQ(std::uint32_t /*missionCid*/, int /*reason*/) {}
inline void SendWaitingExit() {}

}  // namespace kv_MissionHelper
