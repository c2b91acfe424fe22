/*
 * Checks a building level's quest and player-level requirements against the player's data; both
 * checks refuse a null row.
 */
#include "game/town/build_checks.h"

#include "data/tables/world/building_tables.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/user_db.h"

bool qd_BuildValidateChkHelper::ChkQualification_Quest(const kv_BuildingLevelInfoType* level) {
  if (!level) return false;
  const int quest = level->m_cidRequire_QuestCID;
  // A required quest of 0 stands for none, and passes without a look at the completed ones.
  return quest == 0 || kv_UserDB::QuestManager().GetCompleteQuestMap().contains(quest);
}

bool qd_BuildValidateChkHelper::ChkQualification_Userevel(const kv_BuildingLevelInfoType* level) {
  return level && level->m_nRequire_PCLevel <= kv_UserDB::UserStatusModel().Level();
}
