#pragma once

#include <cstdint>

// Both towns let a player go on a mission in the same way; they differ in their words.
struct Departure {
  void (*offerRecharge)();                 // with too little energy
  std::uint32_t tooLittleMoney, isClosed;  // texts
  void (*beforeLeaving)() = nullptr;
};

// Asks the server behind the loading screen, also when the town has gone by then. On false nothing is queued, and the
// player has been told why.
bool departForMission(int missionCId, const Departure& town);
