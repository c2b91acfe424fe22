/*
 * Ties the buildings of a map to their data rows, and draws a banner over one kind of them. A
 * building finds its level row by content id and its building row through that, and keeps both as
 * plain pointers until dispose(). The banner is a texture that LoadExResource() swaps and
 * EndRender() draws before the base class does its own part.
 */
#include "game/actors/entities/local_entity.h"

#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/world/building_tables.h"
#include "objects/result.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/texture.h"
#include "world/states/map_fsm_mgr.h"

kv_Ref<fsm_CoreFsmMgr> Local_CoreEntity::CreateFsmManager() { return fsm_MakeMachine<kv_MapFsmMgr>(*this); }

// The second lookup reads m_levelInfo, so that member must stay declared before m_info: members
// are initialised in the order of their declaration.
Local_Building::Local_Building(std::uint32_t id, int cid)
    : Local_CoreEntity(id, cid, EntityType::BUILDINGLEVEL_PROP, AllianceType::None),
      m_levelInfo(kv_DataFactory::BuildingLevelInfoData().Get(cid)),
      m_info(m_levelInfo ? kv_DataFactory::BuildingInfoData().Get(m_levelInfo->m_cidBuildingCID) : nullptr) {}

void Local_Building::dispose() {
  m_levelInfo = nullptr;
  m_info = nullptr;
  Local_CoreEntity::dispose();
}

Local_MultiMatching::Local_MultiMatching(std::uint32_t id, int cid) : Local_Building(id, cid) {}
Local_MultiMatching::~Local_MultiMatching() = default;

void Local_MultiMatching::dispose() {
  LoadExResource("");
  Local_Building::dispose();
}

void Local_MultiMatching::LoadExResource(std::string_view url) {
  auto banner = kv_ResourceFactory::Create<kv_Resource_Texture>(url, kv_ResourceType::TEXTURE);
  kv_SafeDispose(std::exchange(m_banner, std::move(banner)).get());  // later: the same one would load anew
}

void Local_MultiMatching::EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  renderBanner(renderer);
  Local_Building::EndRender(renderer, args);
}

void Local_MultiMatching::renderBanner(kv_IRenderer& renderer) const {
  const kv_Point size = m_banner ? m_banner->DrawnSize() : kv_Point{};
  const kv_Rectangle* const box = PickAABB();
  // No banner counts as size zero, so this line guards both the use of m_banner and the divisions
  // below.
  if (!box || size.x == 0 || size.y == 0) return;
  const kv_PushedOrigin origin(box->x, box->y);
  // Stretches the texture over the box without keeping its proportions: one of 200 by 100 on a box
  // of 400 by 300 is scaled by 2 and by 3.
  kv_MatrixStack::Current().prependScale(box->width / size.x, box->height / size.y);
  m_banner->RenderUV(renderer, 0, 0, 1, 1);
}
