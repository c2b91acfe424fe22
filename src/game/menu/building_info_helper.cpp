/*
 * Looks up a building's level row by its NPC, in one pass over a table where several rows may name
 * the same NPC.
 */
#include "game/menu/building_info_helper.h"

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"

const kv_BuildingLevelInfoType* qd_BuildingInfoHelper::FindBuildingingLevelInfoFromNpcCID(int npcCid) {
  const kv_BuildingLevelInfoType* found = nullptr;
  if (npcCid == 0) return nullptr;  // a building without an NPC
  for (const kv_BuildingLevelInfoType& level : kv_DataFactory::BuildingLevelInfoData()) {
    if (level.m_cidNPC_CID != npcCid) continue;
    const auto* const owned = kv_UserDB::HometownModel().GetBuildingDataByBuildCid(level.m_cidBuildingCID);
    if (owned && owned->m_BuildingLevelCID == level.m_cidKey) return &level;
    // Kept in case no owned level turns up: unowned rows 12, 10 and 11 give 10, whatever their
    // order in the table.
    if (!found || level.m_cidKey < found->m_cidKey) found = &level;
  }
  return found;
}
