#pragma once

#include "world/actors/actor_entity.h"
#include "world/states/map_fsm_mgr.h"

// The state machine of the actors that a server drives, and of the dummies in screens, which stand in no scene.
class Net_FsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit Net_FsmMgr(kv_ActorEntity& owner) : fsm_CoreFsmMgr(owner, kv_Make<State_Loop>(kv_FsmType::IDLE)) {}
  bool Init() override { return true; }
};

// That of the local player.
class Net_PlayerFsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit Net_PlayerFsmMgr(kv_ActorEntity& owner) : fsm_CoreFsmMgr(owner, kv_Make<State_Loop>(kv_FsmType::IDLE)) {}
  bool Init() override { return true; }
};
