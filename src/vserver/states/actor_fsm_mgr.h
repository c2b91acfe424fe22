#pragma once

#include "world/states/core_fsm_mgr.h"

class vs_ActorEntity;

// The state machine of a server actor, the same for all kinds: idle, move, attack, skill, chase and die.
class vs_ActorFsmManager final : public fsm_CoreFsmMgr {
 public:
  explicit vs_ActorFsmManager(vs_ActorEntity& actor);
  bool Init() override;
};
