/*
 * Repeats an actor's attack on its lock-on target until the order is cancelled, the target is gone
 * or another state is waiting. Enter takes the target, and each Execute either waits for
 * m_swingEnd, hands over to a chase, or calls swing. The action key ties a swing's notices and
 * damage together, and breakOff clears it.
 */
#include "vserver/states/attack_state.h"

#include "base/time/time_helper.h"
#include "rules/attack_range.h"
#include "vserver/actors/combat_status.h"
#include "vserver/ai/core_ai.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/effect_param.h"
#include "vserver/states/global_state.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_helper.h"
#include "world/states/fsm_message.h"

namespace {

double weightOfNextHit(vs_ActorEntity& actor, std::int64_t now) {
  if (!actor.BrainAI()) return 1;
  vs_Combo& combo = actor.BrainAI()->DamageCombo();
  // The hit is added before the rate is read, so it counts towards its own weight; a rate of 120
  // percent gives 1.2.
  combo.addHit(now);
  actor.SetPrevAttackComboDamageRate(combo.damagePercent());
  return actor.GetPrevAttackComboDamageRate() / 100.0;
}

}  // namespace

bool vs_State_Attack::Enter(fsm_IEntity& entity, kv_IBase* data) {
  const auto* const attack = dynamic_cast<vs_AttackSetInfo*>(data);
  if (!attack) return false;
  // m_swingEnd is left alone here, so giving the order anew does not shorten the wait for the next
  // swing.
  m_isCancelled = false;
  actorOf(entity).OnStop();
  actorOf(entity).SetLockOnTarget(attack->targetUid);
  return vs_State_Base::Enter(entity, data);
}

bool vs_State_Attack::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  vs_State_Base::Execute(entity, elapsed, remainder);
  vs_ActorEntity& actor = actorOf(entity);
  if (!IsValidState(actor)) return STATE_COMPLETE;
  if (vs_State_Global::isRestricted(actor, StateType::ATTACK)) {
    breakOff(actor);
    return actor.IsTarget() && !actor.FSM()->Pending();
  }
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  // A late call may enter it while all else stands still.
  if (now < m_swingEnd || elapsed == 0 || vs_VirtualServer::INST().IsPause()) return STATE_CONTINUE;

  vs_ActorEntity* const target = actor.GetLockOnTargetObject();
  // Reached only between swings, so a waiting state lets the current swing run out first.
  if (!target || actor.FSM()->Pending()) return STATE_COMPLETE;
  const int refusal = qd_StateHelper::CheckAttackable(actor, *target);
  if (refusal == vs_Result::OUT_OF_ATTACK_RANGE) {
    // One who may not chase keeps the order and stands until the target is in range again.
    if (vs_State_Global::isRestricted(actor, StateType::CHASE)) return STATE_CONTINUE;
    actor.vs_ActorEntity::OnAttack(target->ID());  // no order to fellows
  }
  // This also ends the state after the chase order above, as refusal still holds
  // OUT_OF_ATTACK_RANGE.
  if (refusal != 0) return STATE_COMPLETE;
  swing(actor, *target, now);
  return STATE_CONTINUE;
}

void vs_State_Attack::swing(vs_ActorEntity& actor, vs_ActorEntity& target, std::int64_t now) {
  // An invincible target is missed without a roll, and only a hit can be critical. Misses do not
  // add to the combo.
  const bool isHit = !target.IsInvicible() && actor.DecideHit(target, true);
  const bool isCritical = isHit && actor.DecideCritical();
  const int damage = actor.CalcAttackDamage(&target, actor.GetAttackType(), actor.GetElemental(), isHit, isCritical,
                                            {.weight = isHit ? weightOfNextHit(actor, now) : 1});
  // The new key must be set before the notice and the damage, which both carry it.
  ResetActionKey(actor.GenMainKey());
  // At 10000 with a runtime of 800, the next swing can begin at 10800.
  m_swingEnd = now + actor.Stats().GetInt(isCritical ? kv_EStatsBasic::CRITICAL_ATTACK_RUNTIME
                                                     : kv_EStatsBasic::NORMAL_ATTACK_RUNTIME);
  actor.setDIR(qd_EntityHelper::ConvDirDef_FromTo(actor.CurPos(), target.CurPos()));
  actor.CombatStatus().BeginCombat();
  qdvs_NetworkHelper::BroadCastAttackBegin(actor, target, damage, isHit, isCritical, GetActionKey());
  if (isHit) actor.OnDamageTo(damage, &target, vs_Reason::ATTACK, 0, kv_EffectParam(GetActionKey()));
}

void vs_State_Attack::breakOff(vs_ActorEntity& actor) {
  // Only a swing still under way is announced as cancelled. Clearing the key keeps a second call
  // silent, such as Leave after a cancel message.
  if (GetActionKey() != 0 && qd_TimeHelper::GetTickCount() < m_swingEnd)
    qdvs_NetworkHelper::BroadCastAttackCancel(actor, GetActionKey());
  ResetActionKey(0);
}

bool vs_State_Attack::OnMessage(fsm_IEntity& entity, const fsm_Message& message) {
  if (message.id != vs_ActorEntity::MSG_CANCEL_ATTACK) return false;
  // The state does not end here: the next Execute sees the flag through IsValidState and
  // completes.
  m_isCancelled = true;
  breakOff(actorOf(entity));
  return true;
}
