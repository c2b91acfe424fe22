/*
 * Gathers four texts of a mission, each with the values for its places. The texts about winning
 * and not losing share one array in a fixed order, while fillGoal picks the goal's values by the
 * type of its text. The text for a loss keeps the bare places.
 */
#include "tables/mission_texts.h"

#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"

namespace {

// An id without a row gives an empty name instead of an error.
std::string nameOf(int monster) {
  const auto* row = kv_DataFactory::Monster().Get(monster);
  return row ? kv_TextL10N::INST().Get(std::uint32_t(row->m_Text_Info.m_nName_TID)) : "";
}

// The count of enemies stands at its end.
void fillGoal(MissionText& text, MissionInClearTextType type, const kv_MissionClearControlType& rules) {
  const std::string count = std::to_string(rules.m_nClear_TargetValue);
  switch (type) {
    case MissionInClearTextType::Achieve:
      text.values[0] = nameOf(rules.m_cidClear_TargetCID);
      return;
    case MissionInClearTextType::Num_Achieve:
      // Places {1} and {2} get the same count: a target value of 5 shows up in both.
      text.values[0] = nameOf(rules.m_cidClear_TargetCID), text.values[1] = text.values[2] = count;
      return;
    case MissionInClearTextType::Protect:
      text.values[0] = nameOf(rules.m_cidFail_TargetCID);
      return;
    case MissionInClearTextType::Num_Protect:
    case MissionInClearTextType::Minimum_Protect:
      // The name comes from the rule for failing, but the count from the one for clearing.
      text.values[0] = nameOf(rules.m_cidFail_TargetCID), text.values[1] = text.values[2] = count;
      return;
    case MissionInClearTextType::Survive:
      text.values[0] = std::to_string(rules.m_nLimit_TimeSec);
      return;
    default:
      return;
  }
}

}  // namespace

std::vector<MissionText> missionTexts(const kv_MissionExInfoType& mission) {
  const kv_MissionDescType& texts = mission.m_Desc;
  const kv_MissionClearControlType& rules = mission.m_Control;
  // The index is the number of the place, so the order matters: a limit of 90 seconds fills {0}
  // and the clear value fills {4}.
  const std::array before{std::to_string(rules.m_nLimit_TimeSec), nameOf(rules.m_cidFail_TargetCID),
                          std::to_string(rules.m_nFail_TargetValue), nameOf(rules.m_cidClear_TargetCID),
                          std::to_string(rules.m_nClear_TargetValue)};
  MissionText goal{"the goal", texts.m_nInClear_TID};
  fillGoal(goal, texts.m_eInClear_TextType, rules);
  return {{"to win", texts.m_nPreClear_TID, before},
          {"not to lose", texts.m_nPreFail_TID, before},
          goal,
          {"when lost", texts.m_nInFail_TID}};
}
