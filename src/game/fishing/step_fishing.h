#pragma once

#include "game/town/step_hometown.h"

struct CPacket_FISHING_CASTING_RES;
struct CPacket_FISHING_CATCH_FISH_RES;

// The place where the player fishes. So far nobody can stay there, and the way to it leads home.
class Step_Fishing {
 public:
  static void SwitchStepToFishing(int /*placeCid*/) { Step_Hometown::SwitchStepToHometown(); }
  static Step_Fishing* running() { return nullptr; }

  void OnRecvCasting(const CPacket_FISHING_CASTING_RES&) {}
  void OnRecvCatchFish(const CPacket_FISHING_CATCH_FISH_RES&) {}
};
