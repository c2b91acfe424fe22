#include "game/town/editing/hometown_calc_helper.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "game/town/entities/home_props.h"
#include "game/town/entities/town_entities.h"
#include "objects/result.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"

namespace kv_HometownCalcHelper {

namespace {

// The same way by which the town makes it. The one made here gets an id of its own and goes at once.
bool canStand(const CHometownAdornmentData* decoration) {
  const kv_Ref prop = ActorCreateHelper::CreateHomeDecoProp(
      0, decoration->m_PropCID, {decoration->m_vPos.x, decoration->m_vPos.y, 0}, ActorCreateHelper::ePROPCID);
  kv_SafeDispose(prop.get());
  return prop != nullptr;
}

}  // namespace

int CalcRapidCash(int buildingLevelCid, int factor) {
  const kv_BuildingLevelInfoType* const level = kv_DataFactory::BuildingLevelInfoData().Get(buildingLevelCid);
  return level ? level->m_nBuildingLevel * factor : 0;
}

int CountDecorations() {
  std::vector<const CHometownAdornmentData*> decorations;
  kv_UserDB::HometownModel().GetAdormentDataRefList(decorations);
  return int(std::ranges::count_if(decorations, canStand));
}

int MaxDecorations() {
  const auto* const level = kv_DataFactory::HometownLevel().Get(kv_UserDB::HometownModel().Level());
  return level ? level->m_nAdornment_Max : 0;
}

}  // namespace kv_HometownCalcHelper
