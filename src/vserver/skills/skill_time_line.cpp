/*
 * Turns one use of a skill into a run of states: none, the casting, one or more launches and the
 * end. Load fixes the times, both ends of the caster's way and the number of launches. Then Update
 * adds elapsed time, and MoveNextState builds the next state once the present one is used up. Load
 * leaves the progress fields as they are, so a time line that has run needs Clear first.
 */
#include "vserver/skills/skill_time_line.h"

#include <algorithm>

#include "rules/skills/skill_kinds.h"
#include "rules/skills/skill_signals.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/actors/tuning.h"
#include "vserver/mission/map_helper.h"
#include "vserver/skills/skill_helper.h"

namespace {

using vs_Tuning::MOVING_LAUNCH_INTERVAL_MS;

constexpr int LONGEST_MS = 600'000;  // of a casting or a launch, whatever a damaged file says

// The record for the skill's own state key comes first, then the one for key 0, then the usual
// time.
int launchTimeOf(const kv_SkillInfoType& skill, const vs_ActorEntity& caster) {
  const kv_ModelTimeContainer& times = caster.ModelTimeContainer();
  const kv_ModelTimeData* record = times.GetCurrentTimeData(ModelStateType::SkillLaunch, skill.m_nStateKey);
  if (!record) record = times.GetCurrentTimeData(ModelStateType::SkillLaunch, 0);
  return record ? record->duration : vs_Tuning::USUAL_LAUNCH_MS;
}

kv_Vector3D walkableEdgeOf(const vs_ActorEntity& target, const vs_ActorEntity& caster) {
  const kv_Vector3D from = caster.CurPos(), way = target.CurPos() - from;
  const double distance = way.length() - caster.CollisionRadius() - target.CollisionRadius();
  // Actors that touch or overlap leave no way to go. Otherwise the way ends where the two circles
  // meet: centres 500 apart with radii 50 and 70 give 380.
  if (distance <= 0) return from;
  const kv_Vector3D reached = qdvs_Helper::Get_WalkablePositionBetween(from, from + way.normalized() * distance);
  const bool isFree =
      qdvs_Helper::IsCan_MovePosition(reached.x, reached.y) && qdvs_Helper::Can_WalkBetween(from, reached);
  return isFree ? qd_Vector3DHelper::TrimINT(reached) : from;
}

}  // namespace

void vs_SkillStateElement::AddSignalEx(int signal, int option) {
  AddSignal(qd_SkillHelper::MAKE_SIGNAL(option, signal));
}

void vs_SkillTimeLine::Load(const kv_SkillInfoType& skill, const vs_ActorEntity& caster, const vs_ActorEntity* target,
                            const kv_Vector3D& guidePos) {
  const bool moves = qd_SkillHelper::IsCasterPhysicalMove(skill);
  m_skill = &skill;
  m_start = caster.CurPos();
  m_final = moves && target ? walkableEdgeOf(*target, caster) : m_start;
  m_guide = guidePos;
  m_castingMs = std::clamp(skill.m_nCasting_Time, 0, LONGEST_MS);
  m_launchMs = std::clamp(launchTimeOf(skill, caster), 0, LONGEST_MS);
  // Rounds up, so that a part of an interval gets its own launch: with an interval of 200, 500 ms
  // would give 3. The lower bound keeps one launch when the time is 0.
  m_launches = moves ? std::max((m_launchMs + MOVING_LAUNCH_INTERVAL_MS - 1) / MOVING_LAUNCH_INTERVAL_MS, 1) : 1;
}

void vs_SkillTimeLine::GetActionTimeline(std::vector<int>& times) const {
  times.clear();
  for (int index = 0; index < m_launches; ++index) times.push_back(m_castingMs + tick(index).m_nTick);
}

int vs_SkillTimeLine::MoveNextState() {
  if (!m_skill || m_isDone || m_current.m_eType == E_SKILL_RUN_TIME) return OVER;
  if (m_timeInState < m_current.m_nDuration) return SAME_STATE;
  // The surplus counts towards the next state, so a late update does not stretch the whole use.
  // The first state lasts 0 ms, so the casting begins at the first call.
  m_timeInState -= m_current.m_nDuration;
  if (m_current.m_eType == E_SKILL_NONE) {
    m_current.m_eType = E_SKILL_CASTING_TIME;
    m_current.m_nDuration = m_castingMs;
  } else if (m_launched < m_launches) {
    m_current = launchAt(tick(m_launched++));
  } else {
    m_current = {};
    m_current.m_eType = E_SKILL_RUN_TIME;
  }
  return NEW_STATE;
}

TickElement vs_SkillTimeLine::tick(int index) const {
  const int time = index * MOVING_LAUNCH_INTERVAL_MS;
  const bool isLast = index == m_launches - 1;
  // The last stretch takes the rest, so that all of them add up to m_launchMs: 500 ms at an
  // interval of 200 become 200, 200 and 100.
  return {index, time, vs_SkillStateElement::FULL_WEIGHT, isLast,
          isLast ? m_launchMs - time : MOVING_LAUNCH_INTERVAL_MS};
}

// A launch happens at the end of its stretch, so that the last one is at the final position.
vs_SkillStateElement vs_SkillTimeLine::launchAt(const TickElement& tick) const {
  const kv_Vector3D way = m_final - m_start;
  const double before = double(tick.m_nIndex) / m_launches, after = double(tick.m_nIndex + 1) / m_launches;
  vs_SkillStateElement launch;
  launch.m_eType = E_SKILL_LAUNCH;
  launch.m_nDuration = tick.m_nParam;
  launch.m_nAffectWeight = tick.m_nWeight;
  launch.m_nElapsedTime = tick.m_nTick;
  launch.m_nGatherLeft = kv_ToInt(way.length() * before);
  launch.m_nGatherRight = kv_ToInt(way.length() * after);
  // Taken from the converted ends and not from the fraction, so that the distances of all launches
  // add up to the whole way without a rounding gap.
  launch.m_nCasterPhysicsDistance = launch.m_nGatherRight - launch.m_nGatherLeft;
  launch.m_vCasterPos = tick.m_bImpact ? m_final : m_start + way * after;
  launch.m_vAffectCenterPos = qdvs_SkillHelper::affectCentre(*m_skill, launch.m_vCasterPos, m_guide);
  launch.m_bGathering = true;
  launch.m_bImpactSignal = tick.m_bImpact;
  return launch;
}
