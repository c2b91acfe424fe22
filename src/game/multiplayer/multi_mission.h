#pragma once

#include <functional>

class MissionParty;

// Builds and enters a mission of several users, behind the loading screen. It destroys every screen, the caller's too,
// so what `bringParty` tells the new scene is held by value:
//   enterMultiMission(mission, [number, users](MissionParty& party) {
//     party.SetPlayerUserNumber(number);
//     for (const auto& user : users) party.SetOtherUserNumber(*user);
//   });
// A mission that cannot be built is left for the metropolis, where the player is told why.
void enterMultiMission(int missionCid, const std::function<void(MissionParty&)>& bringParty);
