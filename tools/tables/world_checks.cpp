/*
 * Checks missions, zones, the world map, stories, quests, towns and fishing for rows that would
 * leave a player stuck or show something wrong, and adds a sentence about each to the findings.
 * The public checks walk through whole tables; the helpers before them take one mission, zone or
 * building. Some helpers get a complain function already bound to their row, so they needn't know
 * its table. Nothing is kept between the checks, and the tables are only read.
 */
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <set>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/store_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/quest_tables.h"
#include "data/tables/world/story_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/tables/world/zone_tables.h"
#include "data/text_l10n.h"
#include "files/pack_factory.h"
#include "tables/checks.h"
#include "tables/mission_texts.h"

namespace {

void checkMissionTexts(const kv_MissionExInfoType& row, auto&& complain) {
  for (const MissionText& text : missionTexts(row)) {
    const std::string& words = kv_TextL10N::INST().Get(std::uint32_t(text.id));
    for (std::size_t i = 0; i < text.values.size(); ++i) {
      // The doubled braces print real ones, so value 0 belongs to the place {0} in the words.
      const std::string place = fmt::format("{{{}}}", i), &value = text.values[i];
      // An empty value, a 0 or the place itself all count as nothing, but only if the words use
      // that place. For "Win {0} of {1}" with the values 3 and 0, the complaint is about {1}.
      if (words.find(place) != words.npos && (value.empty() || value == "0" || value == place))
        complain(fmt::format("its rules have nothing for the {} in \"{}\"", place, words));
    }
  }
  if (row.m_Desc.m_nInClear_TID > 0 && row.m_Desc.m_eInClear_TextType <= 0)
    complain("its goal has no type and doesn't show");
}

// The sectors to which a player gets from the start.
std::set<int> sectorsWithin(const kv_ZoneExInfoType& zone) {
  // Follows the portals with a list of sectors still to visit. With three sectors, start 0 and
  // portals from 0 to 1, from 1 to 0 and from 1 to 7, the result is 0 and 1.
  std::set<int> reached;
  std::vector<int> next{zone.m_nStart_SectorIndex};
  while (!next.empty()) {
    const int sector = next.back();
    next.pop_back();
    // The range is tested before the insert, so the result holds only sectors that exist and can
    // be used as indexes. The insert fails for a sector seen before, which ends the walk when
    // portals lead in a circle.
    if (sector < 0 || sector >= int(zone.m_vecZoneSector.size()) || !reached.insert(sector).second) continue;
    for (const auto& link : zone.m_vecZoneSector[std::size_t(sector)].m_vecPortalLinker)
      next.push_back(link.m_nTarget_SectorIndex);
  }
  return reached;
}

void checkSectors(const kv_ZoneExInfoType& zone, auto&& complain) {
  const auto& sectors = zone.m_vecZoneSector;
  // Needs a sector within the list, as it doesn't test the index itself.
  const auto hasMap = [&](int sector) { return sectors[std::size_t(sector)].m_Resource != "None"; };
  const std::set<int> reached = sectorsWithin(zone);
  // A start within the list is always reached itself, so an empty set can only mean a start
  // outside it.
  if (reached.empty()) complain("its start is in no sector");
  for (int sector = 0; sector < int(sectors.size()); ++sector) {
    // Sectors without a map are no places to visit, so it doesn't matter that nobody reaches them.
    if (hasMap(sector) && !reached.contains(sector)) complain(fmt::format("nobody gets to its sector {}", sector));
    for (const auto& link : sectors[std::size_t(sector)].m_vecPortalLinker)
      if (const int target = link.m_nTarget_SectorIndex;
          target < 0 || target >= int(sectors.size()) || (hasMap(sector) && !hasMap(target)))
        complain(fmt::format("a portal of its sector {} leads to {}, which isn't there", sector, target));
  }
}

bool isTown(StorySceneOpenPlaceType place) {
  return place == StorySceneOpenPlaceType::Hometown_Start || place == StorySceneOpenPlaceType::Metropolis_Start;
}

// From the first level on one after the other, or nobody can build what comes after the gap.
void checkBuildingLevels(const kv_BuildingInfoType& building, Findings& findings) {
  // How many rows each level has, counted from 0.
  std::array<int, kv_BuildTreeCIDListTable::LEVELS> rows{};
  for (const auto* row :
       kv_DataFactory::BuildingLevelInfoData().With<&kv_BuildingLevelInfoType::m_cidBuildingCID>(building.m_cidKey)) {
    const int level = row->m_nBuildingLevel;
    // Such a level has no place in the array and must not reach the line that counts.
    if (level < 0 || level >= int(rows.size()))
      findings.add("BuildingLevelInfo", row->m_cidKey, fmt::format("there is no level {}", level));
    else if (rows[std::size_t(level)]++ > 0)
      findings.add("BuildingLevelInfo", row->m_cidKey, fmt::format("its building has another row of level {}", level));
  }
  // Searches from the top for the highest level that has a row.
  const auto last = std::ranges::find_if(rows.rbegin(), rows.rend(), [](int count) { return count > 0; });
  if (last == rows.rend()) findings.add("BuildingInfo", building.m_cidKey, "it has no levels");
  // The distance to rend is the highest level plus 1. With rows for 1, 2 and 4 it is 5, so levels
  // 1 to 4 are tested and 3 is reported. Level 0 may be missing, and without any rows the distance
  // is 0 and nothing runs.
  for (std::size_t level = 1; level < std::size_t(rows.rend() - last); ++level)
    if (rows[level] == 0)
      findings.add("BuildingInfo", building.m_cidKey, fmt::format("its level {} is missing", level));
}

}  // namespace

void checkMissions(Findings& findings) {
  for (const auto& row : kv_DataFactory::MissionEx()) {
    const auto complain = findings.about("MissionExInfo", row.m_cidKey);
    if (row.m_eMultiPlay != MissionPlayType::Single && row.m_eMultiPlay != MissionPlayType::Multi)
      complain("without a play type it never starts");
    if (row.m_cidZone <= 0) complain("it has no zone");
    checkMissionTexts(row, complain);
  }
  for (const auto& row : kv_DataFactory::ZoneEx()) checkSectors(row, findings.about("ZoneExInfo", row.m_cidKey));
}

void checkWorldmap(Findings& findings) {
  const int width = kv_ConstVars::WORLDMAP_DEF_TILESIZE * kv_ConstVars::WORLDMAP_NUM_COLUMN,
            height = kv_ConstVars::WORLDMAP_DEF_TILESIZE * kv_ConstVars::WORLDMAP_NUM_ROW;
  for (const auto& row : kv_DataFactory::WorldmapSpotInfo()) {
    const auto complain = findings.about("WorldmapSpotInfo", row.m_cidKey);
    if (row.m_eOpenConditionTypeA == MissionConditionType::None) complain("without a first condition it stays hidden");
    // The edges belong to the map: a spot with X equal to the width passes.
    if (row.m_nSpotPos_X < 0 || row.m_nSpotPos_X > width || row.m_nSpotPos_Y < 0 || row.m_nSpotPos_Y > height)
      complain("it lies beside the map");
  }
  const auto isThere = [](const kv_WorldmapUIResourceType& tile) {
    return kv_PackFactory::IsValidResource(tile.m_Resource_ImgFile);
  };
  // Without the row there is nothing to count, and no finding is added.
  if (const auto* map = kv_DataFactory::WorldmapUIInfo().Get(kv_WorldmapUIInfoType::ROW);
      map && std::ranges::count_if(map->m_vecResourceInfo, isThere) != kv_ConstVars::WORLDMAP_NUM_TILE)
    findings.add("WorldmapUIInfo", map->m_cidKey,
                 fmt::format("the map shows only with all of its {} pictures", kv_ConstVars::WORLDMAP_NUM_TILE));
}

// Nobody remembers that a scene was played.
void checkStories(Findings& findings) {
  // One such condition is enough to end a scene. A scene without conditions has none and is
  // reported.
  const auto endsIt = [](const auto& condition) {
    return condition.m_eType == StorySceneOpenType::Repeat_No_Quest_CID;
  };
  // Only the two town places are looked at; scenes that open elsewhere pass.
  for (const auto& row : kv_DataFactory::StorySceneInfo())
    if (isTown(row.m_OpenPlace.m_eType) && std::ranges::none_of(row.m_vecQualification, endsIt))
      findings.add("StorySceneInfo", row.m_cidKey, "no quest ends it, so it plays at every visit");

  // Names the row of the dialog in the finding and the NPC in its text, since the mistake shows in
  // the one and may lie in the other. A portrait whose NPC has no row is passed over.
  for (const auto& line : kv_DataFactory::NpcDialogInfo())
    for (const kv_PortraitListType& shown : line.m_vecPortrait)
      if (const auto* const npc = kv_DataFactory::NPC().Get(shown.m_cidPortrait_NPC);
          npc && npc->m_cidKey > 0 && !kv_PackFactory::INST().IsExistFile(npc->m_NPC_Portrait + "_Normal.png"))
        findings.add("NPCDialogInfo", line.m_cidKey,
                     fmt::format("{} has no NPC_Portrait, or that has no picture \"_Normal.png\"",
                                 rowName("NPCInfo", npc->m_cidKey)));
}

void checkQuests(Findings& findings) {
  for (const auto& row : kv_DataFactory::Quest()) {
    // Starts anew for each quest, so two quests may both have a purpose 1. Purposes without an
    // action are empty and don't count.
    std::set<int> indexes;
    for (const auto& purpose : row.m_vecPurpose)
      if (purpose.m_ePurpose_Action > 0 && !indexes.insert(purpose.m_nPurpose_Index).second)
        findings.add("QuestInfo", row.m_cidKey, fmt::format("purpose {} stands twice", purpose.m_nPurpose_Index));
  }
  for (const auto& row : kv_DataFactory::AchievementInfo())
    if (row.m_cidKey > kv_DataFactory::AchievementInfo().Count())
      findings.add("AchievementInfo", row.m_cidKey, "ids must run from 1 without gaps");
}

void checkTowns(Findings& findings) {
  for (const auto& row : kv_DataFactory::BuildingInfoData()) {
    checkBuildingLevels(row, findings);
    if (row.m_eBuildingFunction == BuildingFunctionType::Store &&
        kv_DataFactory::StoreData().With<&kv_StoreInfoType::m_cidBuilding_CID>(row.m_cidKey).empty())
      findings.add("BuildingInfo", row.m_cidKey, "there is no store in it");
  }
}

// A fish or a lure is found in the bag by its name.
void checkFishing(Findings& findings) {
  // Looks up the name that the row has in its own table as the key of an item, so both must be
  // spelled the same.
  const auto check = [&](std::string_view table, int row, const kv_Names& names) {
    if (kv_KeyTable(CIDType::ItemCID).FindCid(names.name(row)) <= 0) findings.add(table, row, "no item has its name");
  };
  for (const auto& row : kv_DataFactory::FishInfo()) check("FishInfo", row.m_cidKey, FishCID::names());
  for (const auto& row : kv_DataFactory::FishingLureInfo())
    check("FishingLureInfo", row.m_cidKey, FishingLureCID::names());
  for (const auto& row : kv_DataFactory::FishingPlaceInfo())
    if (kv_DataFactory::FishSpawnInfo().With<&kv_FishSpawnInfoType::m_cidFishingPlaceCID>(row.m_cidKey).size() != 1)
      findings.add("FishingPlaceInfo", row.m_cidKey, "not exactly one row of FishSpawnInfo lists its fish");
}
