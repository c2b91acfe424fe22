/*
 * Holds the shared tools of the actor states: tests for animations, a one-shot player with a time
 * limit, and the care of action keys. playOnce() sets the limit that advance() runs down. An
 * action's key waits in request(), becomes current in takeRequestedKey(), and is ended by Leave()
 * or PendingLeave() unless releaseKey() has handed it on.
 */
#include "game/actors/states/actor_state.h"

#include "model/model.h"
#include "resource/resource_helper.h"
#include "world/action_events/battle_event_helper.h"
#include "world/actors/actor_entity.h"

int State_Actor::nextStateType(const fsm_IEntity& entity) {
  const fsm_CoreFsmMgr* machine = entity.FSM();
  const fsm_IState* next = !machine ? nullptr : machine->Pending() ? machine->Pending() : machine->Current();
  return next ? next->GetStateType() : int(kv_FsmType::NIL);
}

kv_ActorEntity& State_Actor::actorOf(fsm_IEntity& entity) { return static_cast<kv_ActorEntity&>(entity); }

bool State_Actor::has(const kv_ActorEntity& actor, std::uint32_t animationType) {
  return actor.IsModelReady() && actor.Model()->Has(animationType, actor.DIR());
}

// Not the opposite of has(): while a valid model loads both are false, which lets a state wait for
// it.
bool State_Actor::lacks(const kv_ActorEntity& actor, std::uint32_t animationType) {
  return !qd_ResourceHelper::IsValid(actor.Model()) || (actor.IsModelReady() && !has(actor, animationType));
}

void State_Actor::standStill(kv_ActorEntity& actor) { actor.ResetPos(kv_Vector3D(actor.OrgPos())); }

void State_Actor::playOnce(kv_ActorEntity& actor, const kv_StateAniSetInfo* info, double seconds) {
  constexpr double PATIENCE = 3;  // for leaps, and against a block that repeats for ever
  actor.SetCurStateType(m_stateType, m_animationType, info);
  if (seconds > 0) actor.Reset_AnimationToSec(m_animationType, seconds, false);
  else actor.Reset_Animation(m_animationType, 1, false);
  // A length of 0.5 gives a limit of 3.5 seconds; with none given, an animation of 1200 ticks
  // gives 4.2.
  m_secondsLeft = (seconds > 0 ? seconds : actor.GetAnimationTotalTick(m_animationType) / 1000.0) + PATIENCE;
}

bool State_Actor::advance(kv_ActorEntity& actor, double elapsed, kv_rNumber* remainder) {
  m_secondsLeft -= elapsed;
  // Time left unused means the animation has ended: of 0.05 elapsed and 0.02 used, 0.03 goes back
  // to the caller as remainder.
  const double rest = elapsed - actor.Update_Animation(elapsed);
  if (remainder) remainder->value = rest;
  return rest > 0 || m_secondsLeft < 0 ? STATE_COMPLETE : STATE_CONTINUE;
}

// --- Actions ---

// The key is noted last: the request first cancels one that waits, which ends the key of that.
bool State_Action::request(kv_ActorEntity& actor, int actionKey) {
  const int answer = actor.FSM()->TestInterrupt(m_stateType);
  if (answer != fsm_Interrupt::AT_ONCE && answer != fsm_Interrupt::WHEN_FINISHED) {
    // No state will carry a refused key, so it is ended here.
    kv_BattleEventHelper::EndAction(&actor, actionKey);
    return false;
  }
  actor.FSM()->TryChangeState(m_stateType);
  m_requestedKey = actionKey;
  return true;
}

void State_Action::takeRequestedKey(kv_ActorEntity& actor) {
  ResetActionKey(std::exchange(m_requestedKey, 0));
  actor.SetActionKey(GetActionKey());
}

int State_Action::releaseKey(kv_ActorEntity& actor) {
  const int key = GetActionKey();
  ResetActionKey(0);
  actor.SetActionKey(0);
  return key;
}

void State_Action::Leave(fsm_IEntity& entity) {
  kv_ActorEntity& actor = actorOf(entity);
  standStill(actor);
  if (const int key = releaseKey(actor)) kv_BattleEventHelper::EndAction(&actor, key);
}

void State_Action::PendingLeave(fsm_IEntity& entity, int code, kv_IBase*) {
  kv_ActorEntity& actor = actorOf(entity);
  // After a failed entry the key has already been taken and is the current one. Otherwise it still
  // waits, and the current key must stay, as it may belong to a running action of this same state.
  const int key = code == fsm_CoreFsmMgr::E_ENTER_FAIL ? releaseKey(actor) : std::exchange(m_requestedKey, 0);
  if (key != 0) kv_BattleEventHelper::EndAction(&actor, key);
}
