#pragma once

#include "game/actors/states/actor_state.h"

// Loops IDLE, in combat IDLE_IN_BATTLE, and flinches when it is hurt. An animation that somebody else has set, such as
// a victory pose, plays on until the state is next entered. A server-driven actor that has drifted walks back from
// here. It also runs without having been entered.
class kv_State_Idle : public State_Actor {
 public:
  explicit kv_State_Idle(int stateType = kv_FsmType::IDLE) : State_Actor(stateType) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  bool OnMessage(fsm_IEntity& entity, const fsm_Message& message) override;

 private:
  std::uint32_t fittingLoop(const kv_ActorEntity& actor) const;
  void loop(kv_ActorEntity& actor);
  void play(kv_ActorEntity& actor, double elapsed);
};

// That of the local player. Each return to it hides the move marker.
class State_PlayerIdle final : public kv_State_Idle {
 public:
  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
};
