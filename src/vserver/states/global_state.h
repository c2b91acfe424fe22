#pragma once

#include "vserver/states/state_base.h"

// Judges every change of state before the current state does: by death, restrictions, the dragon's cast and the state
// table. Where it allows a change at once it has no opinion, since the current state has to hear of it.
class vs_State_Global final : public vs_State_Base {
 public:
  vs_State_Global() : vs_State_Base(-1) {}

  int Interrupt(fsm_IEntity& entity, int newStateType) override { return judge(actorOf(entity), newStateType); }

  // Unlike asking the machine, these change nothing.
  static bool allows(const vs_ActorEntity& actor, int stateType);        // now, or when the current state is over
  static bool isRestricted(const vs_ActorEntity& actor, int stateType);  // by its state effects: to move or to attack

 private:
  static int judge(const vs_ActorEntity& actor, int newStateType);
};
