/*
 * Runs one use of a skill from its request to its end. Entering checks the caster, loads the
 * timeline, announces the use with its cooldown and takes a first step at once. Each later step
 * moves the timeline on by the ticks since the one before, and the worker acts on each state that
 * it reaches. Leaving sends the end notice and gives the request object back to its pool.
 */
#include "vserver/states/skill_state.h"

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "engine/vars.h"
#include "protocol/messages/skill_messages.h"
#include "rules/battle_refusal.h"
#include "rules/skills/skill_kinds.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/network/notices.h"
#include "vserver/network/sending.h"
#include "vserver/skills/skill_helper.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_state_set_info.h"
#include "vserver/skills/summons.h"
#include "vserver/states/chase_registry.h"
#include "vserver/virtual_server.h"
#include "world/states/fsm_message.h"

namespace {

// The result is false in any case, so that begin can return it as its own failure.
bool cancelForLackOfTarget(const vs_ActorEntity& actor, const vs_SkillStateSetInfo& use) {
  qdvs_NetworkHelper::BroadCastSkillCancel(use.m_nCidSkill, actor.ID(), kv_BattleRefusal::INVALID_TARGET,
                                           use.m_nActionKey);
  return false;
}

int yawBetween(const kv_Vector3D& caster, const kv_Vector3D& target) {
  const kv_Vector3D apart = caster - target;
  if (apart.x == 0 || apart.y == 0) return 0;
  return kv_ToInt(qd_Vector3DHelper::AngleBetween2D({apart.x, 0}, {0, apart.y}));
}

}  // namespace

vs_State_Skill::vs_State_Skill() : vs_State_Base(StateType::SKILL) {}
vs_State_Skill::~vs_State_Skill() = default;

void vs_State_Skill::dispose() {
  m_use = nullptr;  // not to the pool: a launch may still be at work with it
  vs_State_Base::dispose();
}

// m_skill keeps its value after a use is over, so m_use has to tell whether one is running.
bool vs_State_Skill::IsRunningSkill(int skillCid) const { return m_use && m_skill->m_cidKey == skillCid; }

// The order decides. A called friend passes before anything else is asked, a physical restriction
// stops even an immune caster, and for an immune one the last line, with the cancel flag, is not
// reached.
bool vs_State_Skill::IsValidState(vs_ActorEntity& actor) {
  if (qdvs_SkillHelper::isCalledFriend(actor)) return true;
  if (qdvs_EntityHelper::IsPhysicalRestriction(&actor)) return false;
  if (actor.IsImmuneRestriction_A(vs_ActorEntity::IMMUNE_RIT_SKILL)) return true;
  return qdvs_EntityHelper::IsSkill(&actor) && actor.IsAlive() && !m_isCancelled;
}

// --- The begin ---

bool vs_State_Skill::Enter(fsm_IEntity& entity, kv_IBase* data) {
  vs_State_Base::Enter(entity, data);
  vs_ActorEntity& actor = actorOf(entity);
  // Cleared before the first possible failure, since PendingLeave reads m_isAnnounced after a
  // failed entry and must not see the flag of an earlier use.
  m_isCancelled = m_isAnnounced = false;
  auto* const use = dynamic_cast<vs_SkillStateSetInfo*>(data);
  m_skill = use ? kv_DataFactory::Skill().Get(use->m_nCidSkill) : nullptr;
  if (!m_skill || !IsValidState(actor) || !begin(actor, *use)) return false;
  // Set only once the begin has succeeded, so a failed entry leaves no use for Leave to end.
  // advance needs it, as its loop runs only while m_use is set.
  m_use = use;
  // The first states are processed within the entry, with no time passed. The result is dropped: a
  // use that is over at once still counts as entered.
  advance(actor, 0);
  return true;
}

bool vs_State_Skill::begin(vs_ActorEntity& actor, vs_SkillStateSetInfo& use) {
  const bool needsTarget = qd_SkillHelper::IsLockOnTargetSkill(*m_skill);
  // Cleared before the lookup and the notice, so both work with 0 and not with a target that came
  // along needlessly.
  if (!needsTarget) use.m_uidLockOnTarget = 0;
  if (actor.movement().IsMoving()) actor.movement().OnStop();
  // announce reads this key back through GetActionKey, so it has to be set by then.
  ResetActionKey(use.m_nActionKey);

  vs_ActorEntity* const target = vs_FindActor(use.m_uidLockOnTarget);
  if (target) {
    const auto guide = qdvs_SkillHelper::CalcAffectGuidePosEx(*m_skill, *target);
    if (!guide) return cancelForLackOfTarget(actor, use);
    use.m_vAffectGuidePos = *guide;
  }
  m_worker.Initialize(*m_skill);
  // The same timeline member serves one use after another, so what the last one left goes first.
  m_timeLine.Clear();
  m_timeLine.Load(*m_skill, actor, target, use.m_vAffectGuidePos);
  use.m_vCasterCurrent = m_timeLine.GetCasterStartPos();
  use.m_vCasterFinal = m_timeLine.GetCasterFinalPos();
  m_timeLine.GetActionTimeline(use.m_vecActionTimeline);
  announce(actor, use);

  if (!needsTarget) return true;
  // By now the begin has been announced. The cancel notice closes it, and PendingLeave then sends
  // no refusal.
  if (!target) return cancelForLackOfTarget(actor, use);
  aimAt(actor, *target);
  return true;
}

void vs_State_Skill::announce(vs_ActorEntity& actor, vs_SkillStateSetInfo& use) {
  // One tick starts both the cooldown and the clock of the use, so the first Execute counts from
  // the announcement.
  m_latestTick = qd_TimeHelper::GetTickCount();
  const int coolTime = actor.SkillManager().CalcSkillCoolTime(m_skill->m_nCoolDown_Time);
  actor.SkillManager().UpdateCoolDownTime(use.m_nCidSkill, m_latestTick, coolTime);
  qdvs_NetworkHelper::BroadCastSkillBegin(actor, use.m_nCidSkill, coolTime, actor.ID(), use.m_uidLockOnTarget,
                                          use.m_vAffectGuidePos, GetActionKey(), true, use.m_vecActionTimeline);
  m_isAnnounced = true;
}

void vs_State_Skill::aimAt(vs_ActorEntity& actor, vs_ActorEntity& target) {
  actor.GetRotator().m_nYaw = yawBetween(actor.CurPos(), target.CurPos());
  // Read before the lock-on may change, because Leave puts it back.
  m_lastLockOn = actor.GetLockOnTarget();
  if (m_skill->m_eAffect_Filter == SkillAffectFilterType::Enemy) actor.SetLockOnTarget(target.ID());
  vs_VirtualServer::INST().RegistChasePawn(&actor, vs_ChaseRegistry::TO_CAST, &target, m_skill->m_cidKey);
}

void vs_State_Skill::PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) {
  auto* const use = dynamic_cast<vs_SkillStateSetInfo*>(data);
  if (!use) return;
  vs_ActorEntity& actor = actorOf(entity);
  // A user whose entry failed after the announcement has already had a begin and a cancel.
  const bool hasBegun = code == fsm_CoreFsmMgr::E_ENTER_FAIL && m_isAnnounced;
  if (qdvs_SkillHelper::isCalledFriend(actor)) qdvs_SkillHelper::dismissFriend(actor);
  else if (actor.EType() == EntityType::USER && !hasBegun)
    vs_AnswerFor(actor, CPacket_SKILL_BEGIN_RES{kv_BattleRefusal::SKILL_NOT_READY, actor.ID(), use->m_nCidSkill});
  // A request that ends here was not taken into m_use, so Leave does not return it to the pool a
  // second time.
  vs_SkillStateSetInfo::toPool(use);
}

// --- Its course ---

bool vs_State_Skill::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  vs_State_Base::Execute(entity, elapsed, remainder);
  vs_ActorEntity& actor = actorOf(entity);
  if (!m_use || !IsValidState(actor)) return STATE_COMPLETE;
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  // Measured in ticks, not with the elapsed time of the machine: after a step at 1000, one at 1033
  // advances by 33 ms.
  return advance(actor, now - std::exchange(m_latestTick, now));
}

bool vs_State_Skill::advance(vs_ActorEntity& actor, std::int64_t elapsedMs) {
  // Keeps the use alive for the rest of a pass when a launch disposes the caster, which clears
  // m_use and so ends the loop.
  const kv_Ref<vs_SkillStateSetInfo> use = m_use;
  m_timeLine.Update(elapsedMs);
  while (m_use) {  // a launch may dispose the caster
    if (const int step = m_timeLine.MoveNextState(); step != vs_SkillTimeLine::NEW_STATE)
      return step == vs_SkillTimeLine::SAME_STATE;
    // One update may cross several states, so each is processed in turn until the timeline reports
    // no new one.
    m_worker.OnProcess(actor, *use, m_timeLine);
    if (m_timeLine.GetCurrentStateType() != E_SKILL_RUN_TIME) continue;
    m_worker.OnFinish(actor, *use, m_timeLine);
    m_timeLine.Done();
  }
  return STATE_COMPLETE;
}

bool vs_State_Skill::OnMessage(fsm_IEntity& entity, const fsm_Message& message) {
  const bool isTaken = vs_State_Base::OnMessage(entity, message);
  // The use does not end here: IsValidState reads the flag at the next Execute.
  if (message.id == vs_ActorEntity::MSG_CANCEL_SKILL) m_isCancelled = true;
  return isTaken;
}

void vs_State_Skill::Leave(fsm_IEntity& entity) {
  vs_ActorEntity& actor = actorOf(entity);
  // Without a use, as after dispose, there is no lock-on to restore and no end to announce.
  if (auto use = std::exchange(m_use, nullptr)) {
    if (!use->m_bChangeLockOn) {
      // The former target may have died or gone during the skill; the lock-on then becomes 0.
      const vs_ActorEntity* const former = vs_FindActor(m_lastLockOn);
      actor.SetLockOnTarget(former && former->IsAlive() ? m_lastLockOn : 0);
    }
    qdvs_NetworkHelper::BroadCastSkillEnd(use->m_nCidSkill, actor.ID(), use->m_nActionKey);
    if (kv_Vars::SkillMultiGather) {
      m_worker.OnFinish(actor, *use, m_timeLine);
      m_timeLine.Done();
    }
    // Given back last, since the steps above still read it.
    vs_SkillStateSetInfo::toPool(std::move(use));
  }
  vs_State_Base::Leave(entity);
}
