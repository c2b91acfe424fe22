/*
 * Plays the one-shot animations of appearing, resurrection and death, and holds the global state
 * that bars the dead from other states.
 */
#include "game/actors/states/life_states.h"

#include "game/actors/actor_events.h"
#include "world/actors/actor_entity.h"

bool State_PlayOnce::Enter(fsm_IEntity& entity, kv_IBase*) {
  kv_ActorEntity& actor = actorOf(entity);
  // Tested before anything is changed, so a failed entry leaves the actor as it was. A model that
  // still loads fails here too.
  if (!has(actor, m_animationType)) return false;
  standStill(actor);
  playOnce(actor);
  return true;
}

bool State_Die::Enter(fsm_IEntity& entity, kv_IBase*) {
  kv_ActorEntity& actor = actorOf(entity);
  standStill(actor);
  m_isFalling = true;
  if (lacks(actor, m_animationType)) actor.SetCurStateType(TYPE, firstAnimationOf(kv_FsmType::IDLE));
  else playOnce(actor);
  return true;
}

// With a model that is still on its way, it falls once that is there.
bool State_Die::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  kv_ActorEntity& actor = actorOf(entity);
  // While the model loads this stays true; if the animation is lacking it is false at once, and
  // the event comes with the first Execute(). The exchange below raises it once per entry, though
  // advance() goes on reporting completion.
  const bool goesOn = has(actor, m_animationType) ? advance(actor, elapsed, nullptr) : !lacks(actor, m_animationType);
  if (!goesOn && std::exchange(m_isFalling, false)) actor.dispatchEventWith(kv_EventType_NetEntity::DIE_ANI_END);
  return State_Actor::Execute(entity, elapsed, remainder);
}

kv_Ref<Global_Common> Global_Common::INST() {
  // Created on first use and deliberately not destroyed, so the reference also holds during
  // program exit.
  static const auto& shared = *new kv_Ref(kv_Make<Global_Common>());
  return shared;
}

int Global_Common::Interrupt(fsm_IEntity& entity, int newStateType) {
  const bool isForTheDead = newStateType == kv_FsmType::DIE || newStateType == kv_FsmType::RESURRECTION;
  return isForTheDead || actorOf(entity).IsAlive() ? fsm_Interrupt::NO_OPINION : fsm_Interrupt::REFUSED;
}

bool Global_Common::OnMessage(fsm_IEntity& entity, const fsm_Message& message) {
  fsm_IState* waiting = entity.FSM()->Pending();
  return waiting && waiting->OnMessage(entity, message);
}
