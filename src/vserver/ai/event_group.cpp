/*
 * Chooses which triggers of an AI event group act in a think. The constructor sorts the group's
 * rows by category. Think asks the Always triggers first, then the one of the actor's present
 * category that is under way, then that category's others in table order, and ends at the first
 * result that forbids the next step. A trigger has to pass its cycle, its rest, its condition and
 * a throw of chance before its procedure runs.
 */
#include "vserver/ai/event_group.h"

#include <climits>

#include "base/maths/math_helper.h"
#include "data/data_factory.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/ai/ai_return_code.h"
#include "vserver/ai/checker_helper.h"

using namespace vs_AIReturnCode;

namespace {

constexpr int SHORTEST_CYCLE_MS = 300, SHORTEST_REST_MS = 1000;
constexpr int REST_FOR_GOOD = -1;

// The order of the tests decides: a corpse with a target is Dead, and a walker with a target is in
// Combat.
int categoryOf(const vs_ActorEntity& actor) {
  if (!actor.IsAlive()) return EventCategoryType::Dead;
  if (actor.GetLockOnTarget() != 0) return EventCategoryType::Combat;
  // One that was just called out of a fight must not find a new target before its first step.
  const bool isCalledAway = actor.FSM()->IsInPending(StateType::MOVE) && !actor.IsInState(StateType::IDLE);
  return actor.IsInState(StateType::MOVE) || isCalledAway ? EventCategoryType::Moving : EventCategoryType::Idle;
}

}  // namespace

vs_Trigger::vs_Trigger(const kv_EventTriggerExInfoType& record)
    : m_record(record), m_procedure(record.m_EventProc), m_cycle(std::max(SHORTEST_CYCLE_MS, record.m_nCycle_TimeMs)) {}

int vs_Trigger::Think(vs_ActorEntity& owner, vs_CoreAI& brain) {
  const int category = m_record.m_eEventCategoryInfo;
  if ((category == EventCategoryType::Idle || category == EventCategoryType::Combat) && owner.isCasting())
    return NOT_DONE_STOP;
  if (!m_cycle.CanCycle() || m_coolTimer.IsInCooling(m_record.m_cidKey)) return NOT_DONE;
  if (!qdvs_CheckerHelper::passes(owner, m_record.m_EventChecker)) return NOT_DONE;
  // The dice are thrown only once the condition holds. With a rate of 30, a throw of 30 passes and
  // 31 does not.
  if (m_record.m_nLaunchRate < qd_MathHelper::Percent()) return NOT_DONE;

  const int result = m_procedure.DoProcedure(owner, brain);
  const int restMs = m_record.m_nCycle_CoolTimeMs == REST_FOR_GOOD ? INT_MAX : m_record.m_nCycle_CoolTimeMs;
  // A pending procedure gets no rest, so that it can be taken up again. Otherwise 200 ms become
  // 1000, and REST_FOR_GOOD becomes INT_MAX, which only ResetCycle ends sooner.
  if (!PENDING(result)) m_coolTimer.Record(m_record.m_cidKey, std::max(SHORTEST_REST_MS, restMs));
  return result;
}

void vs_Trigger::ResetCycle() {
  m_cycle.ResetCycle();
  m_coolTimer.ResetCoolingAll();
}

vs_EventGroup::vs_EventGroup(int groupCid) : m_cid(groupCid), m_record(kv_DataFactory::AIEventGroup().Get(groupCid)) {
  if (!m_record) return;
  for (const kv_AIEventInfoType& entry : m_record->m_vecEventTriggerInfo) {
    const auto* const row = kv_DataFactory::EventTriggerEx().Get(entry.m_cidEventCID);
    if (!row) continue;
    // A negative category turns into a huge unsigned number, so this one comparison rejects it
    // too.
    if (const auto category = std::size_t(int(row->m_eEventCategoryInfo)); category < m_categories.size())
      m_categories[category].triggers.emplace_back(*row);
  }
}

int vs_EventGroup::Think(vs_ActorEntity& owner, vs_CoreAI& brain) {
  if (!m_record) return kv_ReturnCodeType::E_FAILED_CONTINUE;
  Category& current = m_categories[std::size_t(categoryOf(owner))];

  for (vs_Trigger& trigger : m_categories[EventCategoryType::Always].triggers)
    if (const int result = trigger.Think(owner, brain); !NEXTSTEP(result)) return CONVTO_RETURNCODE(result);

  // Pending is kept per category: an actor that changes its situation finds the unfinished trigger
  // again when it returns.
  if (current.pending) {
    const int result = current.pending->Think(owner, brain);
    if (isFinished(result)) current.pending = nullptr;
    if (!NEXTSTEP(result)) return CONVTO_RETURNCODE(result);
  }
  for (vs_Trigger& trigger : current.triggers) {
    const int result = trigger.Think(owner, brain);
    // The address stays valid because the vectors grow only in the constructor.
    if (PENDING(result)) current.pending = &trigger;
    if (!NEXTSTEP(result)) return CONVTO_RETURNCODE(result);
  }
  return kv_ReturnCodeType::S_OK_CONTINUE;
}

void vs_EventGroup::ResetCycle() {
  for (Category& category : m_categories)
    for (vs_Trigger& trigger : category.triggers) trigger.ResetCycle();
}
