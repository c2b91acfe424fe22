// An actor's orders to attack, to cast, to die and to rise.

#include <algorithm>

#include "rules/attack_range.h"
#include "rules/skills/skill_checks.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/actors/combat_status.h"
#include "vserver/ai/core_ai.h"
#include "vserver/ai/reflexes.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/results.h"
#include "vserver/skills/skill_state_set_info.h"
#include "vserver/states/attack_state.h"
#include "vserver/states/chase_state.h"
#include "vserver/states/die_state.h"
#include "vserver/states/global_state.h"
#include "vserver/virtual_server.h"
#include "world/states/fsm_message.h"

// Starts an attack, or a chase when only the distance stands in the way. A chase still returns
// OUT_OF_ATTACK_RANGE, so that code does not mean that nothing was begun.
int vs_ActorEntity::OnAttack(std::uint32_t targetUid, bool mayChase) {
  const vs_ActorEntity* const target = vs_FindActor(targetUid);
  if (!target) return vs_Result::NO_ATTACK_TARGET;
  const int code = qd_StateHelper::CheckAttackable(*this, *target);
  if (code != 0 && code != vs_Result::OUT_OF_ATTACK_RANGE) return code;
  // Asked for a chase as well: an actor that may not attack now does not run after the target
  // either.
  if (!vs_State_Global::allows(*this, StateType::ATTACK)) return vs_Result::CANNOT_MOVE;

  if (code == 0) {
    if (IsInState(StateType::ATTACK)) {
      // Repeating the order on the same target lets the running attack go on instead of starting
      // it anew. A pending state change would end that attack, so then the order is carried out.
      if (m_lockOn == targetUid && !FSM()->Pending()) return 0;
      // The old attack is cancelled first, while its state is still the one that hears the
      // message.
      if (m_lockOn != targetUid) tellOwnStates(MSG_CANCEL_ATTACK);
    }
    ChangeFSM(StateType::ATTACK, kv_Make<vs_AttackSetInfo>(targetUid));
  } else if (mayChase && GetCurSpeed() != 0) {
    if (!vs_State_Global::allows(*this, StateType::CHASE)) return vs_Result::CANNOT_MOVE;
    ChangeFSM(StateType::CHASE, kv_Make<vs_ChaseSetInfo>(targetUid));
  }
  return code;
}

// Casts a skill, or chases the target with the skill in mind when it is out of range and the order
// allows that. As with OnAttack, a chase returns the refusal code, while 0 means that the cast was
// ordered.
int vs_ActorEntity::OnActiveSkill(std::uint32_t targetUid, int skillCid, vs_SkillOrder order) {
  if (const int code = qd_SkillHelper::CheckSkillState(*this)) return code;
  const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory();
  if (!entities) return kv_BattleRefusal::NO_CASTER;
  const int code = qd_SkillHelper::CheckSkill(*entities, this, skillCid, targetUid);
  const bool chases = code == kv_BattleRefusal::OUT_OF_RANGE && order.mayChase;
  if (code != 0 && !chases) return code;
  // Each way needs leave for its own state: a chase is not refused because SKILL is barred.
  if (!vs_State_Global::allows(*this, chases ? StateType::CHASE : StateType::SKILL))
    return kv_BattleRefusal::SKILL_NOT_READY;

  if (chases) {
    // The skill and the order's flags travel with the chase, which otherwise would not know what
    // it was for.
    ChangeFSM(StateType::CHASE, kv_Make<vs_ChaseSetInfo>(targetUid, skillCid, order.isByAI, order.changesLockOn));
    return code;
  }
  const vs_ActorEntity* const target = entities->actor(targetUid);
  const auto use = vs_SkillStateSetInfo::fromPool();
  // Without a target actor the actor's own position stands in for the target's.
  use->Initialize(GenMainKey(), targetUid, skillCid, CurPos(), CurPos(), target ? target->CurPos() : CurPos(),
                  order.isByAI, order.changesLockOn);
  ChangeFSM(StateType::SKILL, use);
  // Only a cast begins combat here; a chase has returned before.
  m_combatStatus->BeginCombat();
  return 0;
}

void vs_ActorEntity::CancelSkill() {
  if (IsInState(StateType::SKILL)) tellOwnStates(MSG_CANCEL_SKILL);
}

void vs_ActorEntity::breakOff() {
  // Reflexes are cleared even for a dead actor, whose state and lock-on are then left alone.
  if (m_brain) m_brain->OnClearReflex();
  if (!IsAlive()) return;
  ChangeFSM(StateType::IDLE);
  SetLockOnTarget(0);
}

void vs_ActorEntity::tellOwnStates(int message) {
  // Without an entity factory the message is dropped silently.
  if (vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory())
    fsm_Dispatcher::DispatchMsg(*entities, {.sender = ID(), .receiver = ID(), .id = message});
}

void vs_ActorEntity::OnDie(std::uint32_t uidReasoner, int actionKey, bool force, bool notify) {
  if (!IsAlive()) return;
  // The tag changes first, so whatever the state change, the end of combat or the brain sets off
  // finds the actor marked dead. The brain hears of it last, when all else is done.
  SetVitalTag(kv_VitalType::DEAD);
  ChangeFSM(StateType::DIE, kv_Make<vs_DieSetInfo>(uidReasoner, actionKey, notify));
  m_combatStatus->EndCombat();
  // Without force HP stays as it is, so a caller that kills by damage has to have lowered it.
  if (force) Stats().Set(kv_EStatsBasic::HP, 0);
  if (m_brain) m_brain->OnReflex(kv_Make<vs_Memory_Died>(0));
}

bool vs_ActorEntity::Resurrection(bool force, double shareOfMaxHp) {
  if (IsGone()) return false;
  // A living actor needs force to be refilled, and then keeps its state; only a dead one gets a
  // new tag and goes to IDLE.
  if (IsAlive() && !force) return true;
  if (!IsAlive()) {
    SetVitalTag(kv_VitalType::CREATE);
    FSM()->TryChangeForce(StateType::IDLE);
  }
  const double maxHp = Stats().Get(kv_EStatsBasic::MAXHP);
  // Kept between 1 and the maximum. With a maximum of 1000 a share of 0.3 gives 300, 2 gives 1000,
  // and 0 or a value that is not finite gives 1. The difference to the current HP is what gets
  // healed.
  const double hp = std::max(std::min(kv_FiniteOrZero(maxHp * shareOfMaxHp), maxHp), 1.0);
  Heal(kv_ToInt(hp) - Stats().GetInt(kv_EStatsBasic::HP), vs_Reason::REFILL, 0, 0);
  return true;
}
