#pragma once

#include "game/scenes/core_scene.h"

// The layer over the home town in which buildings are built and moved. So far it is empty.
class Step_HomeTown_Building final : public kv_CoreScene {
 public:
  bool IsSkipNextRendering() const override { return false; }
};
