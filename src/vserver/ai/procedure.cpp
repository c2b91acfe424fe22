/*
 * Carries out what a trigger orders. A procedure looks up its function row when it is made;
 * DoProcedure runs it at once or, with a delay, posts it as an event. run hands it by type to the
 * mission, count, combat or actor part, and the answer tells the trigger and its group how to go
 * on. Skills, attacks and walks become reflexes of the brain, which may have to wait there long
 * after this call has returned.
 */
#include "vserver/ai/procedure.h"

#include <fmt/format.h>

#include <climits>

#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/tables/combat/ai_tables.h"
#include "data/tables/world/mission_tables.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/actors/combat_status.h"
#include "vserver/ai/ai_return_code.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/network/notices.h"
#include "vserver/virtual_server.h"

using namespace vs_AIReturnCode;

namespace {

constexpr int SECTOR_CLEAR_DELAY_MS = 100;
constexpr std::string_view COMMANDER = "$COMMANDER$";  // the client takes chat lines under this name for orders

vs_MissionStage* currentStage() { return vs_VirtualServer::INST().MissionStage(); }
// Asked afresh at each use, because a delayed function may come due in another sector or without a
// stage.
vs_Sector* currentSector() { return currentStage() ? currentStage()->CurrentSector() : nullptr; }

// --- Mission ---

bool runMission(const kv_MissionProcExType& record) {
  // There is no sector without a stage, so this one test covers both pointers used below.
  if (!currentSector()) return false;
  vs_MissionStage& stage = *currentStage();
  switch (record.m_eMissionProcessTypeInfo) {
    case MissionProcessType::SectorClear:
      stage.PostNotifyEvent(MissionNotifyType::SectorClear, 0, SECTOR_CLEAR_DELAY_MS, 0, 1);
      return true;
    case MissionProcessType::MissionSuccess:
      vs_MissionStage::ADDNOTIFY_SUCCESS(stage, vs_MissionStage::TIME_DELAY_SUCCESS);
      return true;
    case MissionProcessType::MissionFail:
      vs_MissionStage::ADDNOTIFY_FAIL(stage, vs_MissionStage::TIME_DELAY_FAIL);
      return true;
    case MissionProcessType::SpawnLayer:
      currentSector()->SpawnLayer(record.m_eSubValue_SpawnLayer, true);
      return true;
    default:
      return false;
  }
}

// --- Count ---

// In 64 bits nothing overflows; a counter keeps the low 32.
std::optional<std::int64_t> counted(std::int64_t old, const kv_CountProcExType& record) {
  const std::int64_t value = record.m_nSubValue_Value;
  switch (record.m_eSubValue_SumType) {
    case CountSumType::Increase:
      return old + 1;
    case CountSumType::Decrease:
      return old - 1;
    case CountSumType::Multiply:
      return old * value;
    case CountSumType::Divide:
      // The fraction is dropped, so 7 / 2 gives 3. A divisor of zero leaves the counter as it is
      // and counts as not done.
      return value == 0 ? std::nullopt : std::optional(old / value);
    case CountSumType::Set:
      return value;
    default:
      return std::nullopt;
  }
}

// The accessors come as member pointers, so that stage, sector and actor share the same
// arithmetic. A null holder, such as a missing stage, gives false.
template <class Holder>
bool count(Holder* holder, int (Holder::*get)() const, void (Holder::*set)(int), const kv_CountProcExType& record) {
  const auto next = holder ? counted((holder->*get)(), record) : std::nullopt;
  // Set only when there is a result, so an unknown sum type changes nothing. Increasing 2147483647
  // stores -2147483648.
  if (next) (holder->*set)(int(*next));
  return next.has_value();
}

bool runCount(vs_ActorEntity& owner, const kv_CountProcExType& record) {
  switch (record.m_eCountProcessTypeInfo) {
    case CountProcessType::Zone:
      return count(currentStage(), &vs_MissionStage::GetZoneCount, &vs_MissionStage::SetZoneCount, record);
    case CountProcessType::Sector:
      return count(currentSector(), &vs_Sector::GetSectorCount, &vs_Sector::SetSectorCount, record);
    case CountProcessType::Actor:
      return count(&owner, &vs_ActorEntity::GetActorCounter, &vs_ActorEntity::SetActorCounter, record);
    default:
      return false;
  }
}

// --- Combat ---

int useSkill(vs_ActorEntity& owner, vs_CoreAI& brain, const kv_CombatProcExType& record, bool changesLockOn) {
  // The record's value selects one of the actor's active skills. Without a usable one the brain
  // gets no reflex.
  const int skillCid = owner.GetActiveSkill(record.m_nSubValue_Value, true);
  if (skillCid <= 0) return NOT_DONE;
  return brain.OnReflex(
      kv_Make<vs_Reflex_RequestSkill>(0, skillCid, owner.GetLockOnTarget(), &record, true, changesLockOn));
}

int walkTo(vs_CoreAI& brain, int destinationIndex) {
  if (!currentSector()) return NOT_DONE;
  // The index belongs to the map of the present sector, which is why isAboutItsSector lists Move
  // among the functions that a change of sector cancels.
  const auto destination = currentSector()->GetMap().FindDestinationPosition(std::uint32_t(destinationIndex), false);
  return destination ? brain.OnReflex(kv_Make<vs_Reflex_RequestMoving>(INT_MAX, *destination)) : NOT_DONE;
}

void chooseTarget(vs_ActorEntity& owner, vs_CoreAI& brain, const kv_CombatProcExType& record) {
  const vs_ActorEntity* const found = qdvs_CoreAIHelper::Find_ByCombatProcEx(owner, brain.Get_VisibleBuffer(), record);
  // The record's relation may admit friends, so the one found must also be open to attack. Finding
  // the present target again changes nothing and does not begin the combat anew.
  if (!qdvs_CoreAIHelper::mayAttack(owner, found) || found->ID() == owner.GetLockOnTarget()) return;
  owner.SetLockOnTarget(found->ID());
  owner.CombatStatus().BeginCombat(0, false);
}

void changeSides(vs_ActorEntity& owner, int alliance) {
  // The side changes before the stage is told, so that the stage finds the actor on its new side
  // when it looks for remaining enemies.
  owner.OnChangeAllianceType(alliance);
  if (currentStage()) currentStage()->onActorLeft();  // it may have been the last enemy
}

void vanishAfter(vs_ActorEntity& owner, int delayMs) {
  // Set at once and not when the delay ends, so it covers the whole wait.
  owner.SetUndying(true);
  const auto vanish = [&owner] {
    // The stage may have ended during the delay; then nothing is left to remove the actor from.
    if (!currentStage()) return;
    owner.OnNofity_LeaveOut();  // also between two maps, where the registry does not have it
    // The actor is taken out of the registry before it is disposed, and the stage hears of it
    // last, when the actor no longer counts.
    vs_VirtualServer::INST().EntityFactory()->Remove(owner.ID(), false);
    owner.dispose();
    currentStage()->onActorLeft();
  };
  // The lambda holds the owner by a bare reference, so the event is bound to the owner too. A
  // negative delay counts as zero.
  qd_EventHelper::DispatchEvent(std::max(0, delayMs), {&owner, vanish});
}

int runCombat(vs_ActorEntity& owner, vs_CoreAI& brain, const kv_CombatProcExType& record) {
  switch (record.m_eCombatProcessTypeInfo) {
    case CombatProcessType::Skill:
      return useSkill(owner, brain, record, false);
    case CombatProcessType::SkillAtOnce:
      return useSkill(owner, brain, record, true);
    case CombatProcessType::Die:
      if (owner.IsAlive()) owner.OnDie(owner.ID(), owner.GenMainKey(), true, true);
      // An actor that is dead already also answers DONE, without dying a second time.
      return DONE;
    case CombatProcessType::ChangeAlliance:
      changeSides(owner, record.m_eSubValue_TargetAlliance);
      return DONE_GO_ON;
    case CombatProcessType::Move:
      return walkTo(brain, record.m_nSubValue_Value);
    case CombatProcessType::ResetCycle:
      // Run without a delay, this clears the calling trigger's timers as well, but that trigger
      // records its rest only after the procedure returns. It therefore still pauses while the
      // others may act again.
      brain.ResetCycle();
      return DONE_GO_ON;
    case CombatProcessType::Attack:
      return brain.OnReflex(kv_Make<vs_Reflex_RequestAttack>(0, 0, &record));
    case CombatProcessType::Target:
      chooseTarget(owner, brain, record);
      return DONE;
    case CombatProcessType::ChangeAI:
      // The running procedure belongs to a group of this brain, so the brain only notes the new
      // group and swaps it in at the end of a think.
      brain.ChangeSelfAI(record.m_cidSubValue_AICID);
      return DONE;
    case CombatProcessType::Vanish:
      vanishAfter(owner, record.m_nSubValue_Value);
      // Only an event has been posted so far; the actor is still there and goes on thinking until
      // it fires.
      return NOT_DONE;
    default:
      return NOT_DONE;
  }
}

// --- Actor ---

template <class... Args>
void command(const vs_ActorEntity& owner, fmt::format_string<Args...> pattern, Args&&... args) {
  fmt::memory_buffer text;
  fmt::format_to(std::back_inserter(text), pattern, std::forward<Args>(args)...);
  // The buffer has no terminating zero, so its length goes along with it.
  qdvs_NetworkHelper::sendChat(owner.ID(), COMMANDER, {text.data(), text.size()});
}

bool runActor(const vs_ActorEntity& owner, const kv_ActorProcExType& record) {
  const int situation = record.m_cidSubValue_ActSituationCID, bubble = record.m_eSubValue_SpeechBubbleType;
  if (record.m_eActorProcessTypeInfo == ActorProcessType::Situation && situation != 0) {
    // Situation 12 is sent as "Situation,12".
    command(owner, "Situation,{}", situation);
    return true;
  }
  // Bubble 2 with the value 501 is sent as "SpeechBubbleFromTID,2,501". If either is zero, nothing
  // is sent.
  if (record.m_eActorProcessTypeInfo == ActorProcessType::SpeechBubble && bubble != 0 && record.m_nSubValue_Value != 0)
    command(owner, "SpeechBubbleFromTID,{},{}", bubble, record.m_nSubValue_Value);
  return false;  // talking takes no turn
}

int run(vs_ActorEntity& owner, vs_CoreAI& brain, const kv_EventFuncExInfoType* function) {
  // The actor may have gone before the function gets its turn, and an id without a row leaves the
  // function null.
  if (owner.IsGone() || !function) return NOT_DONE_STOP;
  switch (function->m_eEventTypeInfo) {
    case EventFuncType::Mission:
      return runMission(function->m_MissionProc) ? DONE : NOT_DONE;
    case EventFuncType::Count:
      return runCount(owner, function->m_CountProc) ? DONE : NOT_DONE;
    case EventFuncType::Combat:
      return runCombat(owner, brain, function->m_CombatProc);
    case EventFuncType::Actor:
      return runActor(owner, function->m_ActorProc) ? DONE : NOT_DONE;
    default:
      return NOT_DONE;
  }
}

// True for functions that mean something only in the sector where they were ordered: its clearing,
// its spawn layers, its counter and its destinations. Zone counters, success and failure are not
// among them and outlast a change of sector.
bool isAboutItsSector(const kv_EventFuncExInfoType& function) {
  const int mission = function.m_MissionProc.m_eMissionProcessTypeInfo;
  switch (function.m_eEventTypeInfo) {
    case EventFuncType::Mission:
      return mission == MissionProcessType::SectorClear || mission == MissionProcessType::SpawnLayer;
    case EventFuncType::Count:
      return function.m_CountProc.m_eCountProcessTypeInfo == CountProcessType::Sector;
    case EventFuncType::Combat:
      return function.m_CombatProc.m_eCombatProcessTypeInfo == CombatProcessType::Move;
    default:
      return false;
  }
}

}  // namespace

// An id without a row is not refused here; run answers NOT_DONE_STOP for it each time.
vs_Procedure::vs_Procedure(const kv_EventProcExType& record)
    : m_function(kv_DataFactory::EventFuncEx().Get(record.m_cidProcess)), m_delayMs(record.m_nDelayTimeMs) {}

int vs_Procedure::DoProcedure(vs_ActorEntity& owner, vs_CoreAI& brain) const {
  // Without a delay the trigger gets the true outcome of the function.
  if (m_delayMs <= 0) return run(owner, brain, m_function);
  // The function pointer is copied and this procedure is not captured, because a change of AI
  // group may drop the procedure before the event fires. The actor is held weakly, so the wait
  // does not keep it alive. It is also the actor that set off the trigger, even if the brain
  // thinks for another by then.
  const auto later = [&brain, weakOwner = kv_Weak(&owner), function = m_function, sector = currentSector()] {
    // The old sector is only compared and never dereferenced, as it may no longer exist.
    const bool isTooLate = function && isAboutItsSector(*function) && currentSector() != sector;
    if (const auto actor = weakOwner.lock(); actor && !isTooLate) run(*actor, brain, function);
  };
  qd_EventHelper::DispatchEvent(m_delayMs, {&brain, later});
  // What the later run answers reaches nobody, so the trigger gets this fixed answer now.
  return NOT_DONE_STOP;
}
