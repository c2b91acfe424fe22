#pragma once

#include <string>

struct kv_MissionExInfoType;

// The texts that tell a mission's goal. Each is empty when the mission has none.
namespace kv_MissionHelper {

// Before it starts: how it is won, or how it is lost.
std::string GetMission_Format_PreText(const kv_MissionExInfoType& mission, bool clear);
// While it runs. The part from the last "(" on counts, where anything is counted.
std::string GetMission_Format_InClearText(const kv_MissionExInfoType& mission, int clearCount, int failCount = 0);
std::string GetMission_Format_InFailText(const kv_MissionExInfoType& mission, int clearCount = 0, int failCount = 0);

}  // namespace kv_MissionHelper
