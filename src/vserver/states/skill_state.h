#pragma once

#include "vserver/states/state_base.h"

// One use of an active skill. It is entered with a vs_SkillStateSetInfo.
class vs_State_Skill final : public vs_State_Base {
 public:
  vs_State_Skill() : vs_State_Base(StateType::SKILL) {}

  bool Enter(fsm_IEntity&, kv_IBase*) override { return false; }
};
