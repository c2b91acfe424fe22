/*
 * Applies one mission notify to the condition that it was posted for. The notify's type decides
 * what advance does: raise one of the condition's counters, read a count of the zone or sector, or
 * change the stage's state. The result says whether the condition is met and what the clients are
 * told. NotifyHandling broadcasts that first and then lets conclude finish the condition, which
 * clears a sector or posts the end of the mission.
 */
#include "vserver/mission/notify_handling.h"

#include "data/tables/world/mission_tables.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/network/notices.h"

namespace {

using Notify = MissionNotifyType;

// What a notify has done to its condition, and the parameters that the clients hear.
struct Progress {
  bool isMet;
  int param1 = 0, param2 = 0;
};

Progress countDeath(vs_MissionCondition& condition) {
  const int deaths = condition.IncreaseKillCount();
  return {deaths >= condition.GetTargetValue(), condition.GetTargerCID(), deaths};
}

// The limit is param1, which is also part of the condition's key. With a limit of 3, the third
// failure gives {true, 3, 3}, and the clients hear the limit and then the count.
Progress countFailure(vs_MissionCondition& condition) {
  const int failures = condition.IncreaseFailureCount();
  return {failures >= condition.GetParam1(), condition.GetParam1(), failures};
}

// The zone's count starts at the clear target and is met at 0 or below. In a mission with another
// clear type the clients still hear the count, but it decides nothing.
Progress readZoneCounter(const vs_MissionStage& stage) {
  const bool decides = stage.MissionExInfo()->m_Control.m_eClear_Type == MissionClearType::ZoneCounter;
  return {decides && stage.GetZoneCount() <= 0, stage.GetZoneCount()};
}

Progress readSectorCounter(const vs_MissionStage& stage, const vs_MissionCondition& condition) {
  const int count = stage.FindSector(condition.GetSectorUID())->GetSectorCount();
  return {count >= condition.GetSectorValue(), count};
}

Progress advance(vs_MissionStage& stage, vs_MissionCondition& condition, const vs_MissionNotifyMsg& message) {
  switch (message.type) {
    case Notify::Begin:
      stage.SkillConnect_Init();
      return {false};
    case Notify::MissionTimerStart:
      stage.MissionTimerStart();
      stage.SetState(MissionStateType::Start);
      return {false};
    case Notify::End:
      stage.SetState(message.param2 == 1 ? MissionStateType::Success : MissionStateType::Fail);
      return {true, message.param1, message.param2};
    case Notify::TargetKill:
    case Notify::TargetDead:
      return countDeath(condition);
    case Notify::FailureCount:
      return countFailure(condition);
    case Notify::StageObject:
      return readZoneCounter(stage);
    case Notify::SectorCount:
      return readSectorCounter(stage, condition);
    case Notify::All_Kill:
      // For a sector it is enough that its enemies are dead. The condition of the whole mission
      // also needs the stage to be clear.
      return {message.sector != 0 || stage.IsClear()};
    case Notify::PC_Dead:
    case Notify::TimeOver:
      return {true};
    default:
      return {false};
  }
}

void conclude(vs_MissionStage& stage, vs_MissionCondition& condition) {
  const bool isDefeat = condition.isFailRule() || condition.GetNotifyType() == Notify::PC_Dead;
  // PC_Dead is a defeat by its type, even where the condition is no fail rule.
  condition.SetFinishState(isDefeat);
  if (condition.GetSectorUID() != 0) stage.clearSector(condition.GetSectorUID());
  else if (isDefeat) vs_MissionStage::ADDNOTIFY_FAIL(stage, vs_MissionStage::TIME_DELAY_FAIL);
  else vs_MissionStage::ADDNOTIFY_SUCCESS(stage, vs_MissionStage::TIME_DELAY_SUCCESS);
}

}  // namespace

bool vs_MISSION_HELPER::NotifyHandling(vs_MissionStage& stage, vs_MissionCondition& condition,
                                       const vs_MissionNotifyMsg& message) {
  // Notifies arrive through the dispatcher, some of them delayed, so the condition may have been
  // met or the mission ended since the posting.
  if (stage.isOver() || condition.IsFinish()) return false;
  if (message.type == Notify::SectorClear) {  // clearing has its own notice
    stage.clearSector(message.origin);
    if (stage.IsClear()) condition.SetFinishState();
    return true;
  }
  const Progress progress = advance(stage, condition, message);
  // PostNotifyEvent sends the same event to the current sector's condition and then to the
  // mission's, if both exist. The sector's then keeps quiet, so that the clients aren't told
  // twice.
  const bool comesAgain = message.sector != 0 && stage.IsExistNotifyEvent(message.type, 0, message.param1);
  if (!comesAgain)
    qdvs_NetworkHelper::BroadCastMissionEventNotify(stage, message.type, progress.param1, progress.param2);
  if (progress.isMet) conclude(stage, condition);
  return true;
}
