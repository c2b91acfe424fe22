#pragma once

#include <functional>

class Step_MissionPlay;

// Builds and enters a mission of several users, behind the loading screen. It destroys every screen, the caller's too,
// so what `bringParty` tells the new scene is held by value:
//   enterMultiMission(mission, [number, users](Step_MissionPlay& scene) {
//     scene.SetPlayerUserNumber(number);
//     for (const auto& user : users) scene.SetOtherUserNumber(*user);
//   });
// A mission that cannot be built is left for the metropolis, where the player is told why.
void enterMultiMission(int missionCid, const std::function<void(Step_MissionPlay&)>& bringParty);
