/*
 * Walks an actor by spending each step's time on its movement. The same restriction check guards
 * the entry and each step. An error code of 0 means that nothing went wrong.
 */
#include "vserver/states/move_state.h"

#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/states/global_state.h"

bool vs_State_Move::IsValidState(vs_ActorEntity& actor) {
  return !vs_State_Global::isRestricted(actor, StateType::MOVE);
}

bool vs_State_Move::Enter(fsm_IEntity& entity, kv_IBase* data) {
  vs_ActorEntity& actor = actorOf(entity);
  const auto* const move = dynamic_cast<vs_MoveSetInfo*>(data);
  if (!move || !IsValidState(actor)) return false;
  vs_State_Base::Enter(entity, data);
  vs_Movement& movement = actor.movement();
  // The path starts at the origin, so it is used only if the actor still stands exactly there;
  // otherwise just the target is given.
  if (actor.CurPos() == move->origin) movement.headFor(move->target, move->path);
  else if (!movement.headFor(move->target)) return false;  // it has got elsewhere since it was asked
  return qdvs_NetworkHelper::BroadCastMove(actor);
}

bool vs_State_Move::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  vs_ActorEntity& actor = actorOf(entity);
  int errorCode = IsValidState(actor) ? 0 : int(vs_Result::CANNOT_MOVE);
  // Each pass takes off the time it used: of 0.5 with 0.2 used, 0.3 is left for the next. What is
  // left at the end goes to the remainder.
  vs_Movement& movement = actor.movement();
  while (errorCode == 0 && elapsed > 0 && movement.IsMoving()) elapsed -= movement.Update_Moving(elapsed, errorCode);
  if (errorCode != 0) StopMovingError(actor, errorCode);
  remainder->value = elapsed;
  return movement.IsMoving();
}

void vs_State_Move::Leave(fsm_IEntity& entity) {
  if (!entity.FSM()->IsInPending(StateType::MOVE)) actorOf(entity).movement().OnStop();  // else it turns without a halt
}

void vs_State_Move::PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) {
  if (!data) return;
  vs_ActorEntity& actor = actorOf(entity);
  // Only a failed entry halts the actor here.
  if (code == fsm_CoreFsmMgr::E_ENTER_FAIL) StopMovingError(actor, vs_Result::CANNOT_MOVE, true);
  else if (actor.EType() == EntityType::USER) qdvs_NetworkHelper::BroadCastMoveRes(actor, 0);
}
