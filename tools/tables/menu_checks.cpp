#include <fmt/format.h>

#include <set>

#include "data/data_factory.h"
#include "data/guide_tables.h"
#include "data/menu_tables.h"
#include "data/sound_ducking_table.h"
#include "tables/checks.h"
#include "tables/named_text.h"

namespace {

constexpr Named LOCKS[] = {{NaviButtonLockType::Player_Level, NUMBER},
                           {NaviButtonLockType::HomeTown_Level, NUMBER},
                           {NaviButtonLockType::Clear_Mission, CIDType::MissionCID},
                           {NaviButtonLockType::Unlocked_Building, CIDType::BuildingLevelCID}};
constexpr Named GUIDE_CONDITIONS[] = {{InformationGroupOpenType::Mission_CID, CIDType::MissionCID},
                                      {InformationGroupOpenType::Quest_CID, CIDType::QuestCID},
                                      {InformationGroupOpenType::QuestClear_CID, CIDType::QuestCID},
                                      {InformationGroupOpenType::Level, NUMBER},
                                      {InformationGroupOpenType::InformationGroup_CID, CIDType::InformationGroupCID},
                                      {InformationGroupOpenType::Item_CID, CIDType::ItemCID},
                                      {InformationGroupOpenType::Achievement_CID, CIDType::AchievementCID},
                                      {InformationGroupOpenType::AchievementClear_CID, CIDType::AchievementCID},
                                      {InformationGroupOpenType::Cash, NUMBER},
                                      {InformationGroupOpenType::Brem, NUMBER},
                                      {InformationGroupOpenType::FriendPoint, NUMBER},
                                      {InformationGroupOpenType::Mission_Clear, CIDType::MissionCID}};
constexpr Named SITUATIONS[] = {{InformationOpenSituationType::Mission, CIDType::MissionCID},
                                {InformationOpenSituationType::QuestDone, CIDType::QuestCID},
                                {InformationOpenSituationType::QuestOpen, CIDType::QuestCID},
                                {InformationOpenSituationType::Interaction, CIDType::NpcInterractionCID},
                                {InformationOpenSituationType::Information, CIDType::InformationCID},
                                {InformationOpenSituationType::Teleport, CIDType::MissionCID}};

bool isUnderItself(const kv_NaviInfoType& row) {
  std::set<int> passed;
  for (const auto* node = &row; node; node = kv_DataFactory::NaviInfo().Get(node->m_cidNodeParent))
    if (!passed.insert(node->m_cidKey).second) return true;
  return false;
}

}  // namespace

void checkMenu(Findings& findings) {
  for (const auto& row : kv_DataFactory::NaviInfo()) {
    const NamedTexts names(findings, "NaviInfo", row.m_cidKey);
    const kv_NaviButtonInfoType& button = row.m_ButtonInfo;
    names.check(LOCKS, button.m_eButtonLockType, button.m_ButtonLockParam);
    if (row.m_eNodeType <= 0) names.add("it is no kind of node");
    if (isUnderItself(row)) names.add("it hangs under itself");
    const auto* parent = kv_DataFactory::NaviInfo().Get(row.m_cidNodeParent);
    if (row.m_eNodeType == NaviNodeType::Button && (!parent || parent->m_eNodeType == NaviNodeType::Button))
      names.add("no container shows this button");
  }
}

void checkGuides(Findings& findings) {
  for (const auto& row : kv_DataFactory::InformationGroup()) {
    const NamedTexts names(findings, "InformationGroupInfo", row.m_cidKey);
    for (const auto& condition : row.m_vecOpenQualification)
      names.check(GUIDE_CONDITIONS, condition.m_eOpenType, condition.m_OpenValue);
    const auto* last = kv_DataFactory::Information().Get(row.m_cidCloseQualification);
    if (!last || last->m_cidGroup != row.m_cidKey) names.add("none of its steps ends it");
  }
  for (const auto& row : kv_DataFactory::Information()) {
    const NamedTexts names(findings, "InformationInfo", row.m_cidKey);
    const kv_InformationOpenSituationType& open = row.m_OpenSituation;
    names.check(SITUATIONS, open.m_eOpen_Type, open.m_Open_Value1);
    const bool isScreen = open.m_eOpen_Type == InformationOpenSituationType::ScreenOn ||
                          open.m_eOpen_Type == InformationOpenSituationType::ScreenOff;
    if (isScreen && UIFileCID::names().value(open.m_Open_Value1) <= 0)
      names.add(fmt::format("\"{}\" is no screen", open.m_Open_Value1));
    if (open.m_eOpen_Type <= 0) names.add("nothing opens it");
    if (row.m_CloseSituation.m_eClose_Type <= 0) names.add("nothing closes it");
  }
}

void checkDucking(Findings& findings) {
  kv_DataFactory::SoundList().ForEach([&](unsigned id, const kv_SoundListInfoType& sound) {
    if (sound.linkedSoundID > 0 && !kv_DataFactory::SoundDuckingInfo().Get(sound.linkedSoundID))
      findings.lines.push_back(fmt::format("sound {}: there is no ducking {}", id, sound.linkedSoundID));
  });
}
