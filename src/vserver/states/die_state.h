#pragma once

#include "vserver/states/state_base.h"

struct vs_DieSetInfo final : vs_StateSetInfo {
  vs_DieSetInfo(std::uint32_t uid, int key, bool notify) : reasoner(uid), actionkey(key), broadcast(notify) {}

  const std::uint32_t reasoner;
  const int actionkey;
  const bool broadcast;
};

// Makes a death known. Monsters and totems then leave after their corpse time; users and fellows lie until they are
// revived.
class vs_State_Die final : public vs_State_Base {
 public:
  vs_State_Die() : vs_State_Base(StateType::DIE) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  int Interrupt(fsm_IEntity& entity, int newStateType) override;

 private:
  double m_secondsLeft = 0;
};
