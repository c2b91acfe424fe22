/*
 * Plays an animation as a state of the fighter's machine, driven by an Order that carries the
 * animation type and the action key. Enter stores both and turns the actor towards its target,
 * Execute advances the animation, and Leave or PendingLeave ends the key.
 */
#include "support/stages/shown_action.h"

#include "world/action_events/battle_event_helper.h"
#include "world/actions/state_ani_set_info.h"
#include "world/actors/actor_entity.h"
#include "world/entities/entity_helper.h"

namespace {
kv_ActorEntity& actorOf(fsm_IEntity& entity) { return static_cast<kv_ActorEntity&>(entity); }
}  // namespace

State_ShownAction::State_ShownAction() : fsm_Core_State(kv_FsmType::ATTACK, 0) {}

bool State_ShownAction::Enter(fsm_IEntity& entity, kv_IBase* data) {
  kv_ActorEntity& actor = actorOf(entity);
  const auto* order = dynamic_cast<const Order*>(data);
  if (!order || !actor.IsModelReady()) return false;
  m_animationType = order->animationType;
  ResetActionKey(order->actionKey);

  const kv_StateAniSetInfo info = kv_MakeAniSetInfo(actor, m_animationType);
  actor.setDIR(qd_EntityHelper::ConvDirDef_FromTo(actor.OrgPos(), info.AffectGuidePos));
  actor.SetActionKey(GetActionKey());
  actor.SetCurStateType(int(kv_FsmType::GetFsmType(m_animationType)), m_animationType, &info);
  actor.Reset_Animation(m_animationType, 1, false);
  return true;
}

bool State_ShownAction::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  // What Update_Animation returns counts as time used: 0.1 s with 0.04 used leaves 0.06 and
  // completes, while an exact fit leaves 0 and continues.
  const double rest = elapsed - actorOf(entity).Update_Animation(elapsed);
  if (remainder) remainder->value = rest;
  return rest > 0 ? STATE_COMPLETE : STATE_CONTINUE;
}

void State_ShownAction::Leave(fsm_IEntity& entity) {
  actorOf(entity).SetActionKey(0);
  kv_BattleEventHelper::EndAction(&actorOf(entity), GetActionKey());
}

// Enter has not stored this order's key, so it is read from the order itself.
void State_ShownAction::PendingLeave(fsm_IEntity& entity, int, kv_IBase* data) {
  if (const auto* order = dynamic_cast<const Order*>(data))
    kv_BattleEventHelper::EndAction(&actorOf(entity), order->actionKey);
}
