/*
 * Shows figures outside of play: one stands still in a pose, the other runs a requested animation
 * once or in a loop. The arguments of a request are told through finish when their show is over,
 * be it by Leave, dispose or PendingLeave.
 */
#include "game/actors/states/show_states.h"

#include "world/actors/actor_entity.h"
#include "world/states/map_fsm_mgr.h"

bool kv_State_Dummy::Enter(fsm_IEntity& entity, kv_IBase*) {
  standStill(actorOf(entity));
  playOnce(actorOf(entity));
  return true;
}

State_Test_Resource::State_Test_Resource() : State_Actor(kv_FsmType::TEST_RESOURCE) {}
State_Test_Resource::~State_Test_Resource() = default;

void State_Test_Resource::dispose() {
  finishShow();
  State_Actor::dispose();
}

bool State_Test_Resource::Enter(fsm_IEntity& entity, kv_IBase* data) {
  auto* show = dynamic_cast<kv_TestAnimationArgs*>(data);
  if (!show || lacks(actorOf(entity), show->animationType)) return false;
  m_show = show;
  m_animationType = show->animationType;
  m_hasBegun = false;
  standStill(actorOf(entity));
  return State_Actor::Enter(entity, data);
}

bool State_Test_Resource::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  kv_ActorEntity& actor = actorOf(entity);
  // A model that neither has nor lacks the animation is still loading, so the state waits.
  if (!has(actor, m_animationType)) return lacks(actor, m_animationType) ? STATE_COMPLETE : STATE_CONTINUE;
  if (!std::exchange(m_hasBegun, true)) playOnce(actor);
  if (!m_show->repeat) return advance(actor, elapsed, remainder);
  actor.loopAnimation(elapsed);
  return STATE_CONTINUE;
}

void State_Test_Resource::PendingLeave(fsm_IEntity&, int, kv_IBase* data) {
  if (auto* show = dynamic_cast<kv_TestAnimationArgs*>(data)) show->finish();
}

void State_Test_Resource::finishShow() {
  // m_show is emptied before finish runs, so Leave followed by dispose finishes it once.
  if (const auto show = std::exchange(m_show, nullptr)) show->finish();
}
