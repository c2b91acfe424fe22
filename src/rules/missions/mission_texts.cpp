/*
 * Builds the goal texts of a mission from the text ids, targets and limits in its row. Monster ids
 * become names through nameOf, and GetFormat puts the values into the localized text. The fail
 * text shown during a mission takes no values.
 */
#include "rules/missions/mission_texts.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"

namespace kv_MissionHelper {
namespace {

const std::string& textOf(int tid) { return kv_TextL10N::INST().Get(std::uint32_t(tid)); }

// A monster without a row gets text 0 instead of a null dereference.
const std::string& nameOf(int monsterCid) {
  const kv_MonsterExInfoType* const row = kv_DataFactory::Monster().Get(monsterCid);
  return textOf(row ? row->m_Text_Info.m_nName_TID : 0);
}

}  // namespace

// Both texts receive the same five values, so either may use any of them. They are passed without
// names, so their order must stay as the texts expect it.
std::string GetMission_Format_PreText(const kv_MissionExInfoType& mission, bool clear) {
  const kv_MissionClearControlType& rules = mission.m_Control;
  return kv_TextL10N::INST().GetFormat(
      std::uint32_t(clear ? mission.m_Desc.m_nPreClear_TID : mission.m_Desc.m_nPreFail_TID), rules.m_nLimit_TimeSec,
      nameOf(rules.m_cidFail_TargetCID), rules.m_nFail_TargetValue, nameOf(rules.m_cidClear_TargetCID),
      rules.m_nClear_TargetValue);
}

std::string GetMission_Format_InClearText(const kv_MissionExInfoType& mission, int clearCount, int) {
  using Type = MissionInClearTextType;
  const kv_MissionClearControlType& rules = mission.m_Control;
  const auto format = [&](const auto&... values) {
    return kv_TextL10N::INST().GetFormat(std::uint32_t(mission.m_Desc.m_nInClear_TID), values...);
  };
  // Kills beyond the goal are not shown: 12 with a goal of 10 reads as 10 of 10.
  const int goal = rules.m_nClear_TargetValue, count = std::min(clearCount, goal);
  switch (mission.m_Desc.m_eInClear_TextType) {
    case Type::Achieve:
      return format(nameOf(rules.m_cidClear_TargetCID));
    case Type::Num_Achieve:
      return format(nameOf(rules.m_cidClear_TargetCID), count, goal);
    case Type::Protect:
      return format(nameOf(rules.m_cidFail_TargetCID));
    case Type::Num_Protect:
    // The name is that of the target to protect, but the count still runs towards the clear goal.
    case Type::Minimum_Protect:
      return format(nameOf(rules.m_cidFail_TargetCID), count, goal);
    case Type::Survive:
      return format(rules.m_nLimit_TimeSec);
    // Taken as it stands, without passing through GetFormat.
    case Type::Special:
      return textOf(mission.m_Desc.m_nInClear_TID);
    default:
      return "";
  }
}

std::string GetMission_Format_InFailText(const kv_MissionExInfoType& mission, int, int) {
  return textOf(mission.m_Desc.m_nInFail_TID);
}

}  // namespace kv_MissionHelper
