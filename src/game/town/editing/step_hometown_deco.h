#pragma once

#include "game/town/editing/step_hometown_build_base.h"

// The layer over the home town in which decorations are placed and moved. So far it places none.
class Step_HomeTown_Deco final : public Step_HometownBuildBase {
 public:
  Step_HomeTown_Deco() : Step_HometownBuildBase(UIFileCID::HometownDecoPlacement, EntityType::DECO_PROP) {}

 private:
  void ProcessPickingEntity(Home_CoreEntity&) override {}
};
