#include <fmt/format.h>

#include <set>

#include "data/building_tables.h"
#include "data/class_tables.h"
#include "data/data_factory.h"
#include "data/derived_tables.h"
#include "data/fishing_tables.h"
#include "data/mission_tables.h"
#include "data/npc_tables.h"
#include "data/quest_tables.h"
#include "data/story_tables.h"
#include "data/worldmap_tables.h"
#include "data/zone_tables.h"
#include "tables/checks.h"
#include "tables/named_text.h"

namespace {

constexpr Named CONDITIONS[] = {{MissionConditionType::QuestProperty, CIDType::QuestCID},
                                {MissionConditionType::MissionClearLog, CIDType::MissionCID},
                                {MissionConditionType::NPCInteraction, CIDType::NpcInterractionCID}};
constexpr Named CLASS_CONDITIONS[] = {{PCClassChangeQualificationType::Mission, CIDType::MissionCID},
                                      {PCClassChangeQualificationType::Quest, CIDType::QuestCID}};
constexpr Named SPOT_CONDITIONS[] = {{MissionConditionType::BaseLv, NUMBER},
                                     {MissionConditionType::QuestProperty, CIDType::QuestCID},
                                     {MissionConditionType::MissionClearLog, CIDType::MissionCID}};
constexpr Named SCENE_CONDITIONS[] = {{StorySceneOpenType::Open_Mission_CID, CIDType::MissionCID},
                                      {StorySceneOpenType::Clear_Mission_CID, CIDType::MissionCID},
                                      {StorySceneOpenType::Quest_CID, CIDType::QuestCID},
                                      {StorySceneOpenType::Repeat_No_Quest_CID, CIDType::QuestCID},
                                      {StorySceneOpenType::Level, NUMBER},
                                      {StorySceneOpenType::Achievement_CID, CIDType::AchievementCID},
                                      {StorySceneOpenType::Hometown_NPC_CID, CIDType::NPCCID}};
constexpr Named SCENE_PLACES[] = {{StorySceneOpenPlaceType::Mission_Start, CIDType::MissionCID},
                                  {StorySceneOpenPlaceType::Mission_Complete, CIDType::MissionCID}};
constexpr Named INTERACTION_CONDITIONS[] = {{InteractionOpenType::Interaction, CIDType::NpcInterractionCID},
                                            {InteractionOpenType::Quest, CIDType::QuestCID},
                                            {InteractionOpenType::Level, NUMBER},
                                            {InteractionOpenType::HometownLevel, NUMBER},
                                            {InteractionOpenType::Building, NUMBER},
                                            {InteractionOpenType::Item, CIDType::ItemCID},
                                            {InteractionOpenType::Mission, CIDType::MissionCID},
                                            {InteractionOpenType::Achievement, CIDType::AchievementCID}};
constexpr Named INTERACTION_ENDS[] = {{InteractionCloseType::MissionClear, CIDType::MissionCID},
                                      {InteractionCloseType::AchievementClear, CIDType::AchievementCID}};
constexpr Named NEXT_ACTIONS[] = {{InteractionNextActionType::Quest, CIDType::QuestCID},
                                  {InteractionNextActionType::Reward_Item, CIDType::ItemCID}};
constexpr Named QUEST_MOVES[] = {{QuestAutoMoveType::Mission, CIDType::MissionCID}};
constexpr Named QUEST_ACTIONS[] = {
    {QuestActionType::Dialogue, CIDType::NPCCID},           {QuestActionType::Story, CIDType::StorySceneCID},
    {QuestActionType::Monster_Hunt, CIDType::MonsterCID},   {QuestActionType::Get_Item, CIDType::ItemCID},
    {QuestActionType::Building_Prop, CIDType::BuildingCID}, {QuestActionType::Mission_Clear, CIDType::MissionCID}};
constexpr Named QUEST_REWARDS[] = {{QuestRewardType::Item, CIDType::ItemCID},
                                   {QuestRewardType::AddNPC, CIDType::NPCCID},
                                   {QuestRewardType::LeaveNPC, CIDType::NPCCID},
                                   {QuestRewardType::Building_Exp, CIDType::BuildingLevelCID},
                                   {QuestRewardType::Building_Upgrade, CIDType::BuildingLevelCID},
                                   {QuestRewardType::Hometown_LevelUp, CIDType::BuildingLevelCID}};

// The sectors to which a player gets from the start.
std::set<int> sectorsWithin(const kv_ZoneExInfoType& zone) {
  std::set<int> reached;
  std::vector<int> next{zone.m_nStart_SectorIndex};
  while (!next.empty()) {
    const int sector = next.back();
    next.pop_back();
    if (sector < 0 || sector >= int(zone.m_vecZoneSector.size()) || !reached.insert(sector).second) continue;
    for (const auto& link : zone.m_vecZoneSector[std::size_t(sector)].m_vecPortalLinker)
      next.push_back(link.m_nTarget_SectorIndex);
  }
  return reached;
}

}  // namespace

void checkMissions(Findings& findings) {
  for (const auto& row : kv_DataFactory::MissionEx()) {
    const NamedTexts names(findings, "MissionExInfo", row.m_cidKey);
    const kv_MissionOpenConditionType& condition = row.m_Condition;
    names.check(CONDITIONS, condition.m_eOpen_Condition_TypeA, condition.m_Open_Condition_StrA);
    names.check(CONDITIONS, condition.m_eOpen_Condition_TypeB, condition.m_Open_Condition_StrB);
    names.check(CONDITIONS, condition.m_eEntering_Condition_Type, condition.m_Entering_Condition_Str);
    if (row.m_eMultiPlay != MissionPlayType::Single && row.m_eMultiPlay != MissionPlayType::Multi)
      findings.add("MissionExInfo", row.m_cidKey, "without a play type it never starts");
    if (row.m_cidZone <= 0) findings.add("MissionExInfo", row.m_cidKey, "it has no zone");
  }
  for (const auto& row : kv_DataFactory::ZoneEx()) {
    const std::set<int> reached = sectorsWithin(row);
    if (reached.empty()) findings.add("ZoneExInfo", row.m_cidKey, "its start is in no sector");
    for (int sector = 0; sector < int(row.m_vecZoneSector.size()); ++sector)
      if (row.m_vecZoneSector[std::size_t(sector)].m_Resource != "None" && !reached.contains(sector))
        findings.add("ZoneExInfo", row.m_cidKey, fmt::format("nobody gets to its sector {}", sector));
  }
}

void checkClassChanges(Findings& findings) {
  for (const auto& row : kv_DataFactory::PCClassChangeInfo()) {
    const NamedTexts names(findings, "PCClassChangeInfo", row.m_cidKey);
    for (const auto& slot : row.m_vecActive_Qualification)
      names.check(CLASS_CONDITIONS, slot.m_eActiveQualification_Type, slot.m_ActiveQualification_Value);
    for (const auto& slot : row.m_vecChange_Qualification)
      names.check(CLASS_CONDITIONS, slot.m_eChangeQualification_Type, slot.m_ChangeQualification_Value);
  }
}

void checkWorldmap(Findings& findings) {
  for (const auto& row : kv_DataFactory::WorldmapSpotInfo()) {
    const NamedTexts names(findings, "WorldmapSpotInfo", row.m_cidKey);
    names.check(SPOT_CONDITIONS, row.m_eOpenConditionTypeA, row.m_OpenConditionA);
    names.check(SPOT_CONDITIONS, row.m_eOpenConditionTypeB, row.m_OpenConditionB);
    if (row.m_eOpenConditionTypeA == MissionConditionType::None)
      findings.add("WorldmapSpotInfo", row.m_cidKey, "without a first condition it stays hidden");
  }
}

void checkStories(Findings& findings) {
  for (const auto& row : kv_DataFactory::StorySceneInfo()) {
    const NamedTexts names(findings, "StorySceneInfo", row.m_cidKey);
    for (const auto& condition : row.m_vecQualification)
      names.check(SCENE_CONDITIONS, condition.m_eType, condition.m_Target);
    names.check(SCENE_PLACES, row.m_OpenPlace.m_eType, row.m_OpenPlace.m_Target);
  }
  for (const auto& row : kv_DataFactory::NpcInterractiveInfo()) {
    const NamedTexts names(findings, "NPCInteractionInfo", row.m_cidKey);
    for (const auto& condition : row.m_vecQualification)
      names.check(INTERACTION_CONDITIONS, condition.m_eType, condition.m_Target);
    names.check(INTERACTION_ENDS, row.m_CloseType.m_eType, row.m_CloseType.m_Target);
    names.check(NEXT_ACTIONS, row.m_NextAction.m_eType, row.m_NextAction.m_Target);
  }
}

void checkQuests(Findings& findings) {
  for (const auto& row : kv_DataFactory::Quest()) {
    const NamedTexts names(findings, "QuestInfo", row.m_cidKey);
    names.check(QUEST_MOVES, row.m_AutoMove.m_eAutoMove_Type, row.m_AutoMove.m_AutoMove_Value);
    std::set<int> indexes;
    for (const auto& purpose : row.m_vecPurpose) {
      names.check(QUEST_ACTIONS, purpose.m_ePurpose_Action, purpose.m_Purpose_Target);
      if (purpose.m_ePurpose_Action > 0 && !indexes.insert(purpose.m_nPurpose_Index).second)
        findings.add("QuestInfo", row.m_cidKey, fmt::format("purpose {} stands twice", purpose.m_nPurpose_Index));
    }
    for (const auto& reward : row.m_vecReward)
      names.check(QUEST_REWARDS, reward.m_eReward_Type, reward.m_Reward_Target);
  }
  for (const auto& row : kv_DataFactory::AchievementInfo()) {
    const NamedTexts names(findings, "AchievementInfo", row.m_cidKey);
    for (const auto& reward : row.m_vecReward) names.check(PRESENTS, reward.m_eReward_Type, reward.m_Reward_Target);
    if (row.m_cidKey > kv_DataFactory::AchievementInfo().Count())
      findings.add("AchievementInfo", row.m_cidKey, "ids must run from 1 without gaps");
  }
}

void checkTowns(Findings& findings) {
  for (const auto& row : kv_DataFactory::BuildingLevelInfoData())
    if (row.m_nBuildingLevel < 0 || row.m_nBuildingLevel >= kv_BuildTreeCIDListTable::LEVELS)
      findings.add("BuildingLevelInfo", row.m_cidKey, fmt::format("there is no level {}", row.m_nBuildingLevel));
}

// A fish or a lure is found in the bag by its name.
void checkFishing(Findings& findings) {
  const auto check = [&](std::string_view table, int row, const kv_Names& names) {
    if (kv_KeyTable(CIDType::ItemCID).FindCid(names.name(row)) <= 0) findings.add(table, row, "no item has its name");
  };
  for (const auto& row : kv_DataFactory::FishInfo()) check("FishInfo", row.m_cidKey, FishCID::names());
  for (const auto& row : kv_DataFactory::FishingLureInfo())
    check("FishingLureInfo", row.m_cidKey, FishingLureCID::names());
  for (const auto& row : kv_DataFactory::FishingPlaceInfo()) {
    const NamedTexts names(findings, "FishingPlaceInfo", row.m_cidKey);
    const kv_FishingPlaceOpenConditionType& condition = row.m_Condition;
    names.check(CONDITIONS, condition.m_eOpen_Condition_TypeA, condition.m_Open_Condition_StrA);
    names.check(CONDITIONS, condition.m_eOpen_Condition_TypeB, condition.m_Open_Condition_StrB);
    names.check(CONDITIONS, condition.m_eEntering_Condition_Type, condition.m_Entering_Condition_Str);
  }
}
