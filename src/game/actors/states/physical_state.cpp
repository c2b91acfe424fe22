/*
 * Moves an actor's body by force and poses it while other states wait. slide and play first ask
 * for the state and then store their order; Execute counts both orders down and completes once
 * neither is left. Leave drops what remains, so no order outlives its state.
 */
#include "game/actors/states/physical_state.h"

#include "world/actors/actor_entity.h"

bool State_Physical_StateEffect::request(kv_ActorEntity& actor) {
  if (!actor.IsAlive()) return false;
  if (!actor.FSM()->IsInBoth(TYPE)) actor.FSM()->TryChangeState(TYPE);
  return actor.FSM()->IsInBoth(TYPE);
}

void State_Physical_StateEffect::slide(kv_ActorEntity& actor, const kv_Vector3D& target, double seconds) {
  // Stored only once the state is granted, so that a refusal leaves no slide behind for a later
  // entry.
  if (target.isFinite() && request(actor)) m_slide = Slide{target, seconds};
}

void State_Physical_StateEffect::play(kv_ActorEntity& actor, std::uint32_t animationType, double seconds) {
  if (!lacks(actor, animationType) && request(actor)) m_pose = Pose{animationType, seconds};
}

bool State_Physical_StateEffect::Enter(fsm_IEntity& entity, kv_IBase*) {
  standStill(actorOf(entity));
  m_animationType = kv_FsmType::UNKNOWN;
  show(actorOf(entity));
  return true;
}

void State_Physical_StateEffect::show(kv_ActorEntity& actor) {
  constexpr std::uint32_t FLINCH = firstAnimationOf(kv_FsmType::DAMAGE);
  const std::uint32_t sliding = has(actor, FLINCH) ? FLINCH : firstAnimationOf(kv_FsmType::IDLE);
  const std::uint32_t wanted = m_pose ? m_pose->animationType : sliding;
  // The same animation is not restarted each frame; Enter sets UNKNOWN so that its own call gets
  // through.
  if (wanted == std::exchange(m_animationType, wanted)) return;
  actor.SetCurStateType(TYPE, wanted);
  actor.Reset_Animation(wanted, 1, m_pose.has_value());
}

// Fast at first, and to a halt in the end.
void State_Physical_StateEffect::slideOn(kv_ActorEntity& actor, double elapsed) {
  // The distance left shrinks with the square of the time left, however the frames fall: 10 units
  // with 0.2 s to go are 2.5 after 0.1 s and 0.625 after 0.05 s more.
  const double timeLeft = m_slide->secondsLeft > elapsed ? 1 - elapsed / m_slide->secondsLeft : 0;
  actor.ResetPos(m_slide->target + (actor.OrgPos() - m_slide->target) * (timeLeft * timeLeft));
  m_slide->secondsLeft -= elapsed;
  if (timeLeft == 0) m_slide.reset();
}

bool State_Physical_StateEffect::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  kv_ActorEntity& actor = actorOf(entity);
  State_Actor::Execute(entity, elapsed, remainder);
  if (m_slide) slideOn(actor, elapsed);
  // Written so that a time that is not a number ends the pose too.
  if (m_pose && !((m_pose->secondsLeft -= elapsed) > 0)) m_pose.reset();
  if (!m_slide && !m_pose) return STATE_COMPLETE;
  show(actor);
  actor.Update_Animation(elapsed);
  return STATE_CONTINUE;
}

void State_Physical_StateEffect::Leave(fsm_IEntity&) {
  m_slide.reset();
  m_pose.reset();
}

int State_Physical_StateEffect::Interrupt(fsm_IEntity&, int newStateType) {
  return newStateType == kv_FsmType::DIE ? fsm_Interrupt::AT_ONCE : fsm_Interrupt::WHEN_FINISHED;
}

// What has overtaken it goes on from where the server has put the actor.
void State_Physical_StateEffect::PendingLeave(fsm_IEntity& entity, int, kv_IBase*) {
  // Must come before Leave, which forgets the target.
  if (m_slide && actorOf(entity).IsAlive()) actorOf(entity).ResetPos(m_slide->target);
  Leave(entity);
}
