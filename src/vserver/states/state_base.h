#pragma once

#include "vserver/actors/actor_entity.h"
#include "world/states/core_state.h"

// The base of the states of a server actor. Their types are StateType. The machine does not always heed that a state
// has finished, and may run it once more.
class vs_State_Base : public fsm_Core_State {
 public:
  explicit vs_State_Base(int stateType, std::uint32_t animationType = 0) : fsm_Core_State(stateType, animationType) {}

  virtual bool IsValidState(vs_ActorEntity&) { return true; }  // whether it may go on

 protected:
  static vs_ActorEntity& actorOf(fsm_IEntity& entity) { return static_cast<vs_ActorEntity&>(entity); }
  static void StopMovingError(vs_ActorEntity& actor, int errorCode, bool sendsAnswer = false);  // only users get one
};

// What comes with the request for a state.
class vs_StateSetInfo : public kv_IBase, public kv_Blocks::Pooled {};
