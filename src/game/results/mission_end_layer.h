#pragma once

#include "game/scenes/core_scene.h"

// A layer over a mission that has ended. It goes when the mission's scene does, whoever leaves that.
class MissionEndLayer : public kv_CoreScene {
 public:
  static bool isOnStack();

  bool IsSkipNextRendering() const override { return false; }
  bool OnEntering() override;
  void leave();  // and it is disposed of
};
