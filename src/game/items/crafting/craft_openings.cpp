/*
 * Finds the recipes that the player's level and quests have opened, and keeps the marks for new
 * ones in qd_NotiArchive. Recipes and buildings are marked under separate types. updateMarks()
 * works both out again from the home town's buildings, while markSeen() and markVisited() take
 * single marks off. The alarms in the navigation are derived from the building marks, so they are
 * refreshed after these.
 */
#include "game/items/crafting/craft_openings.h"

#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/world/building_tables.h"
#include "files/local_storage.h"
#include "game/fillers/noti_archive.h"
#include "game/items/crafting/recipe_view.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "rules/crafting.h"

namespace {

constexpr int BUILDINGS = kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW;
constexpr int RECIPES = kv_StorageType::E_STORAGE_TYPE_CRAFT_RECIPE_NEW;
constexpr int FORGE = 3, ALCHEMY = 4;

const kv_BuildingLevelInfoType* placeOf(const kv_CraftOpenInfoType& row) {
  return kv_DataFactory::BuildingLevelInfoData().Get(row.m_cidBuildingLevel_CID);
}

// Quest 0 means that the row asks for none; otherwise the quest must be among the completed ones.
bool hasQuestOf(const kv_CraftOpenInfoType& row) {
  return row.m_cidQuest_CID == 0 || kv_UserDB::QuestManager().GetCompleteQuestMap().contains(row.m_cidQuest_CID);
}

// Takes no arguments and reads the archive afresh, so it can also serve as the callback of
// UnMarkNewNoti(). A node that is not found is skipped.
void UpdateNoti_Navi() {
  if (!kv_UserDB::exists()) return;  // the client ends, and so has the navigation
  for (const auto& [node, building] : {std::pair{NaviNodeId::FORGE, FORGE}, {NaviNodeId::ALCHEMY, ALCHEMY}})
    if (NaviNode* const way = NaviManager::INSTANCE().GetNode(node))
      way->setAlarm(qd_NotiArchive::GetNewNoti(BUILDINGS, building));
}

void updateMark(const kv_BuildingLevelInfoType& level) {
  bool hasNew = false;
  CraftOpenings::forEach(level, [&](const kv_CraftInfoType& recipe, const kv_CraftOpenInfoType& row) {
    if (!placeOf(row) || !CraftOpenings::isNew(recipe)) return;
    qd_NotiArchive::MarkNewNoti(RECIPES, recipe.m_cidKey);
    hasNew = true;
  });
  (hasNew ? qd_NotiArchive::MarkNewNoti : qd_NotiArchive::UnMarkNewNoti)(BUILDINGS, level.m_cidBuildingCID, nullptr);
}

}  // namespace

void CraftOpenings::forEach(const kv_BuildingLevelInfoType& level, const Visit& visit) {
  for (const kv_CraftOpenInfoType& row : kv_DataFactory::CraftOpenInfo()) {
    if (!kv_OpensRecipesAt(row, level, kv_UserDB::UserStatusModel().Level()) || !hasQuestOf(row)) continue;
    // Recipes that are not in the table, or whose product is not, are left out, so a visitor can
    // rely on productOf().
    for (const kv_CraftWrapCIDType& recipe : row.m_vecCraft_CID)
      if (const auto* const found = kv_DataFactory::CraftInfo().Get(recipe.m_cidCraftCID); found && productOf(*found))
        visit(*found, row);
  }
}

// An id that the archive does not know yet is new as well. A recipe therefore stops being new only
// when it has an entry and that entry is unmarked.
bool CraftOpenings::isNew(const kv_CraftInfoType& recipe) {
  return !qd_NotiArchive::HasNewNoti(RECIPES, recipe.m_cidKey) || qd_NotiArchive::GetNewNoti(RECIPES, recipe.m_cidKey);
}

void CraftOpenings::markSeen(int recipeCid) { qd_NotiArchive::UnMarkNewNoti(RECIPES, recipeCid, UpdateNoti_Navi); }
// The recipes keep their marks. If one that is open here is still new, the next updateMarks()
// marks the building again.
void CraftOpenings::markVisited(int buildingCid) {
  qd_NotiArchive::UnMarkNewNoti(BUILDINGS, buildingCid, UpdateNoti_Navi);
}

void CraftOpenings::updateMarks() {
  for (const CHometownBuildingData* const building :
       kv_UserDB::HometownModel().GetBuildingDataListByBuildingFunc(BuildingFunctionType::Craft))
    if (const auto* const level = kv_DataFactory::BuildingLevelInfoData().Get(building->m_BuildingLevelCID))
      updateMark(*level);
  UpdateNoti_Navi();
}
