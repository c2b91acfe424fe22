#pragma once

#include "vserver/actors/actor_entity.h"
#include "vserver/states/skill_state.h"

// The state machine of a server actor.
class vs_ActorFsmManager : public fsm_CoreFsmMgr {
 public:
  explicit vs_ActorFsmManager(vs_ActorEntity& actor) : fsm_CoreFsmMgr(actor, kv_Make<vs_State_Base>(StateType::IDLE)) {}
  bool Init() override { return _RegisterState(kv_Make<vs_State_Skill>()); }
};
