#pragma once

#include "game/actors/states/actor_state.h"

// How an actor comes, goes and returns.

// Plays the first animation of its type once. Without one it is not entered.
class State_PlayOnce : public State_Actor {
 public:
  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override {
    return advance(actorOf(entity), elapsed, remainder);
  }

 protected:
  using State_Actor::State_Actor;
};

class State_Appear final : public State_PlayOnce {
 public:
  State_Appear() : State_PlayOnce(kv_FsmType::APPEAR) {}
};

class State_Resurrection final : public State_PlayOnce {
 public:
  State_Resurrection() : State_PlayOnce(kv_FsmType::RESURRECTION) {}
};

// Plays once, raises DIE_ANI_END, and stays on the last frame. Without the animation the actor freezes as it stands.
class State_Die final : public State_Actor {
 public:
  static constexpr int TYPE = kv_FsmType::DIE;
  State_Die() : State_Actor(TYPE) {}

  bool isFalling() const { return m_isFalling; }

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity&) override { m_isFalling = false; }

 private:
  bool m_isFalling = false;
};

// The global state of all actors. The dead take no state but DIE and RESURRECTION. A message that the current state
// has not taken goes to the one that waits: a cancellation may come in the same frame as its action.
class Global_Common final : public State_Actor {
 public:
  static kv_Ref<Global_Common> INST();
  Global_Common() : State_Actor(kv_FsmType::NIL) {}

  int Interrupt(fsm_IEntity& entity, int newStateType) override;
  bool OnMessage(fsm_IEntity& entity, const fsm_Message& message) override;
};
