#include "game/town/entities/home_npc.h"

#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/characters/npc_tables.h"
#include "game/scenes/running/mouse_pointer_helper.h"
#include "world/states/map_fsm_mgr.h"

Home_Npc::Home_Npc(std::uint32_t id, int cid)
    : Actor_CoreEntity(id, cid, EntityType::NPC, AllianceType::Blue, ""), m_info(kv_DataFactory::NPC().Get(cid)) {}

kv_Ref<fsm_CoreFsmMgr> Home_Npc::CreateFsmManager() { return fsm_MakeMachine<kv_MapFsmMgr>(*this); }

bool Home_Npc::CanPicking(kv_Point screen, const kv_IGeometryWorld& world) {
  const bool canPick = Actor_CoreEntity::CanPicking(screen, world);
  qd_MousePointerHelper::ChangeWithEntityPicking(this, kv_eMousePointerType::CHAT, canPick);
  return canPick;
}

void Home_Npc::ProcessAction() {}

void Home_Npc::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  Actor_CoreEntity::InRender(renderer, args);
}
