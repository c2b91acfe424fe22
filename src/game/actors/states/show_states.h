#pragma once

#include "game/actors/states/actor_state.h"

class kv_TestAnimationArgs;

// For figures that are only looked at.

// Stands in the first frame of IDLE.
class kv_State_Dummy final : public State_Actor {
 public:
  kv_State_Dummy() : State_Actor(kv_FsmType::DUMMY) { m_animationType = firstAnimationOf(kv_FsmType::IDLE); }
  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
};

// Plays the animation of the kv_TestAnimationArgs that come with the request, and waits for a model that loads.
class State_Test_Resource final : public State_Actor {
 public:
  State_Test_Resource();
  void dispose() override;

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity&) override { finishShow(); }
  void PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) override;

 private:
  ~State_Test_Resource() override;
  void finishShow();

  kv_Ref<kv_TestAnimationArgs> m_show;
  bool m_hasBegun = false;
};
