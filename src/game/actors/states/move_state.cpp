/*
 * Walks an actor to a target point. Enter() hands over the data that InitData() stored, and
 * Execute() moves the actor on until it arrives.
 */
#include "game/actors/states/move_state.h"

#include "world/actors/actor_entity.h"

void State_Move::InitData(const kv_Vector3D& target, int speed, std::uint32_t lockOnTargetId) {
  m_target = target;
  m_speed = speed;
  m_lockOnTargetId = lockOnTargetId;
}

// The animation is not rewound: a drag orders a new move many times a second.
bool State_Move::Enter(fsm_IEntity& entity, kv_IBase* data) {
  kv_ActorEntity& actor = actorOf(entity);
  // Without a walking animation the actor glides in IDLE. While its model loads, the walking type
  // is kept.
  m_animationType = firstAnimationOf(lacks(actor, firstAnimationOf(TYPE)) ? int(kv_FsmType::IDLE) : TYPE);
  actor.SetLockOnTarget(m_lockOnTargetId);
  actor.setSpeed(m_speed);
  actor.Update_NextMoveData(m_target, m_speed);
  return State_Actor::Enter(entity, data);
}

bool State_Move::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  kv_ActorEntity& actor = actorOf(entity);
  actor.loopAnimation(elapsed);
  const double used = actor.Update_Moving(elapsed);
  if (remainder) remainder->value = elapsed - used;
  // A speed of 0 completes the state too, since such an actor would not arrive.
  return actor.IsMoving() && actor.Speed() > 0 ? STATE_CONTINUE : STATE_COMPLETE;
}
