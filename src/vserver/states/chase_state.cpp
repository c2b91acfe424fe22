/*
 * Brings an actor within reach of its target and then repeats the order the chase was for. Enter
 * has the chase registered and plans the first way; Execute plans again when the target has moved
 * too far, and walk spends the elapsed time until the actor stands at m_place, where OnReached
 * gives the order. TryChasing sets that goal, and other code may call it to force a new plan. The
 * isOver flag in the chase data is shared by all ways out, so that the outcome is settled once.
 */
#include "vserver/states/chase_state.h"

#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "rules/attack_range.h"
#include "rules/battle_refusal.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/map_helper.h"
#include "vserver/network/notices.h"
#include "vserver/virtual_server.h"

using qdvs_Helper::isFree;

namespace {

void tellCancel(const vs_ActorEntity& actor, const vs_ChaseSetInfo& chase) {
  if (chase.isForSkill())
    qdvs_NetworkHelper::BroadCastSkillCancel(chase.m_Data, actor.ID(), kv_BattleRefusal::OUT_OF_RANGE, 0);
}

void OnCancel(const vs_ActorEntity& actor, vs_ChaseSetInfo* chase) {
  // The first call sets the flag and tells; later ones find it set and stay silent, so several
  // exits may call this for the same chase.
  if (chase && !std::exchange(chase->isOver, true)) tellCancel(actor, *chase);
}

int giveWay(const vs_ActorEntity& actor, vs_ChaseSetInfo* chase, int newStateType) {
  // Changing to the state the chase was for counts as success, so it is marked over before
  // OnCancel looks. A skill chase giving way to SKILL is silent, while one giving way to MOVE
  // sends the cancel notice.
  if (chase && newStateType == (chase->isForSkill() ? StateType::SKILL : StateType::ATTACK)) chase->isOver = true;
  OnCancel(actor, chase);
  return fsm_Interrupt::AT_ONCE;
}

}  // namespace

// --- Beginning and end ---

bool vs_State_Chase::Enter(fsm_IEntity& entity, kv_IBase* data) {
  vs_ActorEntity& actor = actorOf(entity);
  vs_State_Base::Enter(entity, data);
  // Data of another type leaves this null, so no earlier chase lingers, and the state is refused.
  m_chase = kv_Ref(dynamic_cast<vs_ChaseSetInfo*>(data));
  m_hasWalked = false;
  if (!m_chase || actor.GetCurSpeed() == 0) return false;
  actor.OnStop();
  actor.SetLockOnTarget(m_chase->m_uidTarget);
  vs_ActorEntity* const target = actor.GetLockOnTargetObject();
  // Registered before planning, because the offset used in placeAt depends on the places taken.
  // The target may be null here; TryChasing then returns false.
  vs_VirtualServer::INST().RegistChasePawn(&actor, m_chase->m_eReason, target, m_chase->m_Data);
  return TryChasing(actor, target);
}

void vs_State_Chase::Leave(fsm_IEntity& entity) {
  vs_ActorEntity& actor = actorOf(entity);
  OnCancel(actor, m_chase.get());  // a change by force has asked nobody
  const fsm_CoreFsmMgr& machine = *actor.FSM();
  // Time since the later of the two ticks is still to be walked: with ticks 4800 and 5000 and the
  // clock at 5040, the actor goes on for 0.04 s before it stops.
  const std::int64_t ms = qd_TimeHelper::GetTickCount() - std::max(machine.BeforeRunningTick(), machine.EnteringTick());
  if (!actor.IsMoving() || ms <= 0) return;
  int ignored = 0;
  // The dead, and anyone during a pause, are stopped without this last stretch.
  if (actor.IsAlive() && !vs_VirtualServer::INST().IsPause()) actor.Update_Moving(double(ms) / 1000, ignored);
  actor.OnStop();
}

int vs_State_Chase::Interrupt(fsm_IEntity& entity, int newStateType) {
  return giveWay(actorOf(entity), m_chase.get(), newStateType);
}

int vs_State_Chase::PendinggInterrupt(fsm_IEntity& entity, int newStateType, kv_IBase* data) {
  // A chase that is still waiting has not become m_chase, so its own data must be used here.
  return giveWay(actorOf(entity), dynamic_cast<vs_ChaseSetInfo*>(data), newStateType);
}

void vs_State_Chase::PendingLeave(fsm_IEntity& entity, int, kv_IBase* data) {
  OnCancel(actorOf(entity), dynamic_cast<vs_ChaseSetInfo*>(data));
}

bool vs_State_Chase::giveUp(vs_ActorEntity& actor, int errorCode) {
  StopMovingError(actor, errorCode);
  OnCancel(actor, m_chase.get());
  return STATE_COMPLETE;
}

void vs_State_Chase::OnReached(vs_ActorEntity& actor) {
  // Set before the order is given, since that may change the state at once and the exits would
  // otherwise report a cancel.
  m_chase->isOver = true;
  if (!m_chase->isForSkill()) {
    actor.OnAttack(actor.GetLockOnTarget(), false);
    return;
  }
  // One who got no nearer would begin a chase at every step.
  const int result = actor.OnActiveSkill(
      actor.GetLockOnTarget(), m_chase->m_Data,
      {.isByAI = m_chase->m_isAISkill, .mayChase = m_hasWalked, .changesLockOn = m_chase->m_isChangeLockOn});
  // A refused cast is told directly, because OnCancel is silent by now. If a new chase is waiting,
  // that one answers for the notice.
  if (result != 0 && !actor.FSM()->IsInPending(StateType::CHASE)) tellCancel(actor, *m_chase);
}

// --- Walking ---

bool vs_State_Chase::IsValidState(vs_ActorEntity& actor) {
  // Physical restriction stops even those immune to movement limits; the immune skip the remaining
  // checks, the one for a target included.
  if (qdvs_EntityHelper::IsPhysicalRestriction(&actor)) return false;
  if (actor.IsImmuneRestriction_A(vs_ActorEntity::IMMUNE_RIT_MOVE)) return true;
  return actor.GetLockOnTargetObject() && qdvs_EntityHelper::IsMove(&actor);
}

bool vs_State_Chase::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  vs_State_Base::Execute(entity, elapsed, remainder);
  if (!m_chase || m_chase->isOver) return STATE_COMPLETE;
  vs_ActorEntity& actor = actorOf(entity);
  const vs_ActorEntity* const target = actor.GetLockOnTargetObject();
  // A missing target counts as moved, and TryChasing then fails, so the chase is given up.
  if (!IsValidState(actor) || (IsChangeTargetPos(target) && !TryChasing(actor, target))) return giveUp(actor);
  if (walk(actor, elapsed)) return STATE_CONTINUE;
  // walk has lowered elapsed by what it used, so the unspent rest is passed on.
  remainder->value = elapsed;
  return STATE_COMPLETE;
}

// Takes what it uses from the time.
bool vs_State_Chase::walk(vs_ActorEntity& actor, double& elapsed) {
  for (;;) {
    int errorCode = 0;
    const double walked = actor.Update_Moving(elapsed, errorCode);
    if (errorCode != 0) return giveUp(actor, errorCode);
    m_hasWalked |= walked > 0;
    // Read before the subtraction, since elapsed may also reach 0 by being used up.
    const bool isPaused = elapsed == 0;
    elapsed = std::max(elapsed - walked, 0.0);
    // Checked even when no time has passed, so one who already stands at its goal acts at once.
    if (IsIn_Range(actor)) {
      OnReached(actor);
      return STATE_COMPLETE;
    }
    if (isPaused) return STATE_CONTINUE;
    // There was time but no step was made, or the chase has lasted its 30 seconds.
    if (walked == 0 || qd_TimeHelper::GetTickCount() - actor.FSM()->EnteringTick() >= LIMIT_TIME) return giveUp(actor);
    // With time left, the next leg is planned at once, except on a searched path, where that waits
    // for the cycle.
    if (elapsed == 0 || (actor.IsMovingDijk() && !m_replanning.CanCycle())) return STATE_CONTINUE;
    if (!TryChasing(actor, actor.GetLockOnTargetObject())) return giveUp(actor);
  }
}

bool vs_State_Chase::IsChangeTargetPos(const vs_ActorEntity* target) const {
  // Squared distance: a move of 30 and 40 gives 2500 and keeps the plan, 31 and 40 gives 2561 and
  // changes it.
  return !target || qd_Vector3DHelper::DistSQ(target->CurPos(), m_lastTargetPos) > CHECK_DISTANCE;
}

bool vs_State_Chase::IsIn_Range(const vs_ActorEntity& actor) const {
  // The comparison is exact, so the movement must end on m_place itself, not merely near it.
  return actor.IsTarget() && !actor.IsMoving() && actor.CurPos() == m_place;
}

// --- Planning ---

bool vs_State_Chase::TryChasing(vs_ActorEntity& actor, const vs_ActorEntity* target) {
  if (!m_chase || m_chase->isOver || !target || !IsValidState(actor)) return false;
  m_lastTargetPos = target->CurPos();
  std::optional<kv_Vector3D> place = placeAt(actor, *target);
  // A blocked goal is drawn back to a walkable point on the way from the actor.
  if (place && !isFree(*place)) place = qdvs_Helper::Get_WalkablePositionBetween(actor.CurPos(), *place);
  if (!place || !isFree(*place) || !actor.headFor(*place)) return false;
  // Changed only after headFor has accepted the goal, so a failed plan leaves the old one in
  // force.
  m_place = *place;
  return qdvs_NetworkHelper::BroadCastMove(actor);
}

std::optional<kv_Vector3D> vs_State_Chase::placeAt(const vs_ActorEntity& actor, const vs_ActorEntity& target) const {
  if (reachesFrom(actor.CurPos(), actor, target)) return actor.CurPos();  // the target has come to meet it
  // Only actors with a leader are spread out; the others aim at the target's own height.
  const int offset = actor.leader() ? vs_VirtualServer::INST().GetValidChaseOffset_Y(actor, target) : 0;
  const auto place = m_chase->isForSkill()
                         ? qd_StateHelper::Calc_AttackableSkill(actor, target, m_chase->m_Data, offset)
                         : qd_StateHelper::Calc_AttackableNormal(actor, target, offset);
  if (!place || isFree(*place)) return place;
  // The target stands by a wall: on its side of that, if there is room.
  const kv_Vector3D nearer =
      qdvs_Helper::Get_WalkablePositionBetween(qd_Vector3DHelper::TrimINT(target.CurPos()), *place);
  // The nearer point must still be in reach. If not, the blocked place is returned and TryChasing
  // draws it back towards the actor.
  return isFree(nearer) && reachesFrom(nearer, actor, target) ? nearer : place;
}

// Tests a place the actor need not stand on, so goals can be judged before walking. A skill
// without a row reaches nothing.
bool vs_State_Chase::reachesFrom(const kv_Vector3D& place, const vs_ActorEntity& actor,
                                 const vs_ActorEntity& target) const {
  const auto isWithin = [&](double min, double max) {
    return qd_StateHelper::IsIn_VisualRange(actor, target, place, target.CurPos(), min, max);
  };
  if (!m_chase->isForSkill())
    return isWithin(actor.Stats().GetFloat(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MIN),
                    actor.Stats().GetFloat(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MAX));
  const kv_SkillInfoType* const skill = kv_DataFactory::Skill().Get(m_chase->m_Data);
  return skill && isWithin(skill->m_nCast_Min_Distance, skill->m_nCast_Max_Distance);
}
