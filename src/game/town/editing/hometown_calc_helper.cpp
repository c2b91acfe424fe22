#include "game/town/editing/hometown_calc_helper.h"

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"

int kv_HometownCalcHelper::CalcRapidCash(int buildingLevelCid, int factor) {
  const kv_BuildingLevelInfoType* const level = kv_DataFactory::BuildingLevelInfoData().Get(buildingLevelCid);
  return level ? level->m_nBuildingLevel * factor : 0;
}
