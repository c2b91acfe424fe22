/*
 * Sets up a prop without alliance or a shadow of its own, run by the map state machine and tinted
 * with the engine's ground ambient colour while there is an engine.
 */
#include "world/entities/map_deco.h"

#include "engine/core_engine.h"
#include "render/render_stacks.h"
#include "world/states/map_fsm_mgr.h"

kv_MapDeco::kv_MapDeco(std::uint32_t id, int cid)
    : kv_FsmEntity(id, cid, EntityType::PROP, AllianceType::None), m_decoInfo(cid) {
  setVisibleShadow(false);
}

kv_Ref<fsm_CoreFsmMgr> kv_MapDeco::CreateFsmManager() { return fsm_MakeMachine<kv_MapFsmMgr>(*this); }

void kv_MapDeco::ApplyAmbientColor() {
  if (kv_EngineINST) kv_EngineINST->ApplyAmbientColor(kv_CoreEngine::AMBIENT_GROUND, kv_ColorStack::Current());
}
