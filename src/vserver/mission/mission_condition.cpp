/*
 * Turns the rules in mission and sector rows into conditions, and records how each one ends. The
 * type in the row chooses the notify to wait for; that notify type, the sector and the first
 * parameter form the key by which a notify finds its condition. The second parameter stays out of
 * the key and holds a target value or a time limit.
 */
#include "vserver/mission/mission_condition.h"

#include <fmt/format.h>

#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"

using Notify = MissionNotifyType;

std::int64_t vs_TimeLimitMs(const kv_MissionClearControlType& control) {
  // Widened before multiplying, so that a long limit in seconds does not overflow an int.
  return std::int64_t(control.m_nLimit_TimeSec) * 1000;
}

std::string vs_MISSION_NOTIFY_KEY::GetKey(int type, std::uint32_t sector, int sub) {
  // The sector is written in hex: type 3, sector 31 and sub 7 give "3/1f/7".
  return fmt::format("{}/{:x}/{}", type, sector, sub);
}

vs_MissionCondition::Rule vs_MissionCondition::GetClearCondition(const kv_MissionClearControlType& control,
                                                                 std::uint32_t sector) {
  const int target = control.m_nClear_TargetValue;
  switch (control.m_eClear_Type) {
    case MissionClearType::AllSectorClear:
      return vs_MissionCondition(Notify::All_Kill, sector);
    case MissionClearType::TargetSectorClear:
      return vs_MissionCondition(Notify::SectorClear, sector);
    case MissionClearType::TimerWin:
      return vs_MissionCondition(Notify::TimeOver, sector, 0, vs_TimeLimitMs(control));
    case MissionClearType::TargetKill:
      // The CID goes into the key, so a notify about another target does not match this condition;
      // the number to reach is the second parameter.
      return vs_MissionCondition(Notify::TargetKill, sector, control.m_cidClear_TargetCID, target);
    case MissionClearType::ZoneCounter:
      return vs_MissionCondition(Notify::StageObject, sector, 0, target);
    default:
      return std::nullopt;
  }
}

vs_MissionCondition::Rule vs_MissionCondition::GetFailCondition(const kv_MissionClearControlType& control,
                                                                std::uint32_t sector) {
  const int target = control.m_nFail_TargetValue;
  switch (control.m_eFail_Type) {
    case MissionFailType::TimeLose:
      return vs_MissionCondition(Notify::TimeOver, sector, 0, vs_TimeLimitMs(control), true);
    case MissionFailType::TargetDead:
      return vs_MissionCondition(Notify::TargetDead, sector, control.m_cidFail_TargetCID, target, true);
    case MissionFailType::FailureCount:
      // Here the target value is the first parameter, unlike in the other rules, and so becomes
      // part of the key: a notify has to carry the same number to match.
      return vs_MissionCondition(Notify::FailureCount, sector, target, 0, true);
    default:
      return std::nullopt;
  }
}

vs_MissionCondition::Rule vs_MissionCondition::GetSectorClearCondition(const kv_ZoneSectorExType& row,
                                                                       std::uint32_t sector) {
  const int target = row.m_nSectorClearCondition_Value;
  switch (row.m_eSectorClearCondition_Type) {
    case SectorClearType::AllKill:
      return vs_MissionCondition(Notify::All_Kill, sector);
    case SectorClearType::TargetKill:
      return vs_MissionCondition(Notify::TargetKill, sector, row.m_cidSectorClearCondition_CID, target);
    case SectorClearType::SectorCount:
      return vs_MissionCondition(Notify::SectorCount, sector, 0, target);
    default:
      return std::nullopt;
  }
}

vs_MissionCondition::vs_MissionCondition(int notifyType, std::uint32_t sector, int param1, std::int64_t param2,
                                         bool isFailRule)
    : m_type(notifyType),
      m_sector(sector),
      m_param1(param1),
      m_param2(param2),
      m_isFailRule(isFailRule),
      m_key(notifyType, sector, param1) {}

void vs_MissionCondition::SetFinishState(bool hasFailed) {
  // A fail rule foresees failure: ended with hasFailed true it is a Success, with false a Fail.
  // For a clear rule it is the other way round. IsSuccess() therefore says that the rule came
  // true, not that the mission was won.
  m_state = hasFailed == m_isFailRule ? MissionStateType::Success : MissionStateType::Fail;
}

std::string vs_MissionCondition::toString() const {
  return fmt::format("[{}] {} {} counted {}{}", Notify::names().name(m_type), m_param1, m_param2, m_count,
                     IsFinish() ? ", met" : "");
}
