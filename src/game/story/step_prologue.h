#pragma once

#include "game/town/step_hometown.h"

// What a new player sees before the home town. So far there is nothing to see.
class Step_Prologue : public kv_CoreScene {
 public:
  static bool isUnfinished() { return false; }  // for a player who has a character
  static void StartUpPrologue(int /*startStep*/ = -1) { Step_Hometown::SwitchStepToHometown(); }
};

class Step_CharacterMaking : public Step_CoreRunning {};
