#pragma once

#include "world/states/core_fsm_mgr.h"

class kv_ActorEntity;

// The state machine of the actors that a server drives, and of the dummies in screens, which stand in no scene.
class Net_FsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit Net_FsmMgr(kv_ActorEntity& owner);
  bool Init() override;
};

// That of the local player. It has no IDLE_IN_BATTLE, and each return to IDLE hides the move marker.
class Net_PlayerFsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit Net_PlayerFsmMgr(kv_ActorEntity& owner);
  bool Init() override;
};
