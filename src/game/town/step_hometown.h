#pragma once

#include "game/scenes/step_core_running.h"
#include "objects/call.h"

// The player's own town. There is none yet.
class Step_Hometown : public Step_CoreRunning {
 public:
  // The one way into it. So far it shows the login screen, with the player's name on a start button that does nothing.
  static void SwitchStepToHometown(kv_Call<> onComplete = nullptr);
  void StopPlayer() {}
};
