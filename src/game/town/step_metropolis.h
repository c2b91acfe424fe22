#pragma once

#include "game/scenes/step_core_online.h"

// The city that players share. So far only its name.
class Step_MetroPolis : public Step_CoreOnline {
 public:
  bool isMetropolis() const final { return true; }
  void StopPlayer() {}
};
