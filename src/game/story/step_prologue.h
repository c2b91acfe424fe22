#pragma once

#include "game/scenes/step_core_running.h"

// What a new player sees before the home town. So far there is nothing to see.
class Step_Prologue : public kv_CoreScene {
 public:
  static inline bool isBeginprologue = false;

  static bool isUnfinished() { return false; }  // for a player who has a character
  // So far it shows the login screen, with a start button that says that there is no character, and does nothing.
  static void StartUpPrologue(int startStep = -1);

  static bool IsOnPrologue() { return false; }  // one of its steps runs
  static void EndCurrentPrologue() {}
  static void CheckPrologueNextStep() {}
};

class Step_CharacterMaking : public Step_CoreRunning {};
