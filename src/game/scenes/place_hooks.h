#pragma once

#include <functional>

// What features want of the places, which are above them and replace these at start-up.
struct PlaceHooks {
  static PlaceHooks& INST();

  std::function<bool()> isMissionBeingPlayed = [] { return false; };  // its scene runs, and is past loading
  std::function<void(int missionCid)> goToMetropolis = [](int) {};    // only while the home town runs
  std::function<void()> onNoWayOut = [] {};  // the server has not answered who wants to go to another place
  std::function<void(int npcCid, int icon)> markNpc = [](int, int) {};  // over who stands in the home town; 0: none
};

inline PlaceHooks& PlaceHooks::INST() {
  static auto& hooks = *new PlaceHooks;
  return hooks;
}

namespace kv_MissionHelper {

bool IsDoingSingleMission();
void GoMetropolis();  // from the home town

}  // namespace kv_MissionHelper
