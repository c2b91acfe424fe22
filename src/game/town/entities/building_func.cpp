/*
 * Opens the crafting screen for its building and, at each update, tells the building's NPC what
 * the archive holds about new recipes.
 */
#include "game/town/entities/building_func.h"

#include "data/tables/world/building_tables.h"
#include "files/local_storage.h"
#include "game/fillers/noti_archive.h"
#include "game/menu/navi_handler.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"

kv_BuildingFuncCraft::kv_BuildingFuncCraft(Home_Building& building) : m_building(building) {}

void kv_BuildingFuncCraft::OpenUI() { NaviHandler::INSTANCE().OnUI_StoreCraft(m_building.buildingLevelInfo()); }

void kv_BuildingFuncCraft::Update(double) {
  kv_Ref<Home_Npc> npc = m_npc.lock();
  // The weak reference is empty before the first lookup and again once the NPC is gone, so a
  // replacement is found by itself. While there is no NPC the lookup is repeated at each update,
  // and no notice is set.
  if (!npc) m_npc = (npc = m_building.GetNPC()).get();
  if (const kv_BuildingInfoType* const building = m_building.buildInfo(); building && npc)
    npc->SetRecipeNoti(qd_NotiArchive::GetNewNoti(kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW, building->m_cidKey));
}
