#include "game/town/entities/building_func.h"

#include "data/tables/world/building_tables.h"
#include "files/local_storage.h"
#include "game/fillers/noti_archive.h"
#include "game/scenes/navigation/navi_handler.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"

void kv_BuildingFuncCraft::OpenUI() { NaviHandler::INSTANCE().OnUI_StoreCraft(m_building.buildingLevelInfo()); }

void kv_BuildingFuncCraft::Update(double) {
  const kv_BuildingInfoType* const building = m_building.buildInfo();
  Home_Npc* const npc = m_building.GetNPC();
  if (building && npc)
    npc->SetRecipeNoti(qd_NotiArchive::GetNewNoti(kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW, building->m_cidKey));
}
