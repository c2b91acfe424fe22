/*
 * Decides from player level, building kind and building level whether a recipe row is open.
 */
#include "rules/crafting.h"

#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/world/building_tables.h"

bool kv_OpensRecipesAt(const kv_CraftOpenInfoType& row, const kv_BuildingLevelInfoType& building, int playerLevel) {
  const auto* const place = kv_DataFactory::BuildingLevelInfoData().Get(row.m_cidBuildingLevel_CID);
  // A null place lifts only the building condition. A place at level 2 is also met by that
  // building at level 3.
  return playerLevel >= row.m_nPC_Level && (!place || (place->m_cidBuildingCID == building.m_cidBuildingCID &&
                                                       place->m_nBuildingLevel <= building.m_nBuildingLevel));
}
