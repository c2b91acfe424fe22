/*
 * Keeps a standing actor animated and picks the loop that fits it. play() tells three cases apart
 * by comparing the actor's animation with m_animationType: one set by others, the flinch, and the
 * loop. A HURT message switches to the flinch, and loop() brings back the fitting loop when that
 * is over.
 */
#include "game/actors/states/idle_state.h"

#include "game/actors/net_core_entity.h"
#include "game/actors/players/moving_indicator.h"
#include "world/states/fsm_message.h"

namespace {

constexpr std::uint32_t FLINCH = kv_FsmType::MakeAnimationType(kv_FsmType::DAMAGE, 0);

}  // namespace

std::uint32_t kv_State_Idle::fittingLoop(const kv_ActorEntity& actor) const {
  constexpr std::uint32_t ON_GUARD = firstAnimationOf(kv_FsmType::IDLE_IN_BATTLE);
  const bool fights = actor.IsInCombat() || m_stateType == kv_FsmType::IDLE_IN_BATTLE;
  return fights && has(actor, ON_GUARD) ? ON_GUARD : firstAnimationOf(kv_FsmType::IDLE);
}

void kv_State_Idle::loop(kv_ActorEntity& actor) {
  m_animationType = fittingLoop(actor);
  actor.SetCurStateType(m_stateType, m_animationType);
  actor.Reset_Animation(m_animationType, 1, true);
}

bool kv_State_Idle::Enter(fsm_IEntity& entity, kv_IBase*) {
  standStill(actorOf(entity));
  loop(actorOf(entity));
  return true;
}

bool kv_State_Idle::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  kv_ActorEntity& actor = actorOf(entity);
  play(actor, elapsed);
  if (auto* driven = dynamic_cast<Net_CoreEntity*>(&actor); driven && actor.IsAlive()) driven->TryMoveToRemotePos();
  return State_Actor::Execute(entity, elapsed, remainder);
}

void kv_State_Idle::play(kv_ActorEntity& actor, double elapsed) {
  // A mismatch marks an animation as somebody else's, so code here that starts one must set
  // m_animationType as well.
  if (actor.GetCurAnimationType() != m_animationType) {
    actor.Update_Animation(elapsed);
  } else if (m_animationType == FLINCH) {
    if (advance(actor, elapsed, nullptr) == STATE_COMPLETE) loop(actor);
  } else {
    // Entering or leaving combat changes the fitting loop, which then starts from its beginning.
    if (m_animationType != fittingLoop(actor)) loop(actor);
    actor.loopAnimation(elapsed);
  }
}

bool kv_State_Idle::OnMessage(fsm_IEntity& entity, const fsm_Message& message) {
  kv_ActorEntity& actor = actorOf(entity);
  // Global_Common also offers messages to a state that merely waits, and that one must not flinch.
  if (message.id != StateMessage::HURT || entity.FSM()->Current() != this) return false;
  // An animation set by others is not broken off, though the message is taken. Another hit during
  // a flinch starts the flinch again.
  if (actor.GetCurAnimationType() == m_animationType && has(actor, FLINCH)) {
    m_animationType = FLINCH;
    playOnce(actor);
  }
  return true;
}

bool State_PlayerIdle::Enter(fsm_IEntity& entity, kv_IBase* data) {
  MovingIndicatorHelper::Stop();
  return kv_State_Idle::Enter(entity, data);
}
