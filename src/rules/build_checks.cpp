/*
 * Tests, one condition at a time, what a building-level row asks of the player: a resident, a
 * finished quest, a player level, a position, and no equal or higher building already standing.
 * The functions keep no state and none calls another, so a caller can combine them in any order.
 * Requirements come from the static tables, progress from the player's models.
 */
#include "rules/build_checks.h"

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"

bool qd_BuildValidateChkHelper::ChkQualification_NPC(const kv_BuildingLevelInfoType* level) {
  return level && (level->m_cidNPC_CID == 0 || kv_UserDB::HometownModel().GetNpcData(level->m_cidNPC_CID));
}

bool qd_BuildValidateChkHelper::ChkQualification_Quest(const kv_BuildingLevelInfoType* level) {
  if (!level) return false;
  const int quest = level->m_cidRequire_QuestCID;
  return quest == 0 || kv_UserDB::QuestManager().GetCompleteQuestMap().contains(quest);
}

bool qd_BuildValidateChkHelper::ChkQualification_Userevel(const kv_BuildingLevelInfoType* level) {
  return level && level->m_nRequire_PCLevel <= kv_UserDB::UserStatusModel().Level();
}

// The position belongs to the building, not to its level, hence the second lookup.
bool qd_BuildValidateChkHelper::ChkBuildPositionType(int position, const kv_BuildingLevelInfoType* level) {
  const auto* const building = level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr;
  return building && building->m_eBuildingPosition == position;
}

bool qd_BuildValidateChkHelper::ChkRemainBuildCount() {
  return kv_DataFactory::HometownLevel().Get(kv_UserDB::HometownModel().Level()) != nullptr;
}

bool qd_BuildValidateChkHelper::ChkPossibleUniqueBuild(const kv_BuildingLevelInfoType* level) {
  if (!level) return false;
  const auto* const standing = kv_UserDB::HometownModel().GetBuildingDataByBuildCid(level->m_cidBuildingCID);
  // A standing building whose level has no row counts as absent. With level 2 standing, level 3
  // passes and level 2 fails.
  const auto* const reached =
      standing ? kv_DataFactory::BuildingLevelInfoData().Get(standing->m_BuildingLevelCID) : nullptr;
  return !reached || reached->m_nBuildingLevel < level->m_nBuildingLevel;
}
