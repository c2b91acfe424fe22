/*
 * Runs a portal: its animations are requests to the state machine, and its sign is drawn over the
 * model. PlayAnimation() hands the machine a show and keeps only a weak link to it, through which
 * BeginUpdate() can finish it early.
 */
#include "world/entities/portal.h"

#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/world/zone_tables.h"
#include "data/text_l10n.h"
#include "render/render_stacks.h"
#include "world/states/map_fsm_mgr.h"

kv_Portal::kv_Portal(std::uint32_t id, int cid, int index)
    : kv_FsmEntity(id, cid, EntityType::PORTAL, AllianceType::None),
      m_info(kv_DataFactory::Portal().Get(cid)),
      m_index(index) {}

void kv_Portal::dispose() {
  m_info = nullptr;
  if (const auto sign = std::exchange(m_sign, nullptr)) kv_BaseOf(sign.get())->dispose();
  kv_FsmEntity::dispose();
}

kv_Ref<fsm_CoreFsmMgr> kv_Portal::CreateFsmManager() { return fsm_MakeMachine<kv_MapFsmMgr>(*this); }

// Without a state machine the data is simply let go of.
void kv_Portal::request(int stateType, kv_Ref<kv_IBase> data) {
  if (FSM()) FSM()->TryChangeState(stateType, std::move(data));
}

// A request that nobody takes ends as it is let go of.
void kv_Portal::PlayAnimation(std::uint32_t animationType, kv_Call<> ended) {
  const auto show = kv_Make<kv_TestAnimationArgs>(animationType, false, std::move(ended));
  m_playing = show.get();
  request(kv_FsmType::IDLE, show);
}

bool kv_Portal::BeginUpdate(double elapsed) {
  if (kv_FsmEntity::BeginUpdate(elapsed)) return true;
  if (const auto show = m_playing.lock()) show->finish();  // its clock stands still while it is disabled
  return false;
}

void kv_Portal::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_FsmEntity::InRender(renderer, args);
  if (!m_info || m_info->m_nPortal_SignTID == 0) return;
  // The sign is made at the first drawing that finds makeSign set, and tried again at later ones
  // while there is none.
  if (!m_sign && makeSign) m_sign = makeSign(kv_TextL10N::INST().Get(std::uint32_t(m_info->m_nPortal_SignTID)));
  const std::optional<kv_Vector3D> top = GetLocalPosFromUV(0, 0.95);
  if (!m_sign || !top) return;
  const kv_Pushed pushed;
  // 50 to the left of and 100 above a point 95% up the view box: for {-32, -32, 64, 64} that point
  // is (0, -28.8) and the sign starts at (-50, -128.8).
  kv_MatrixStack::Current().prependTranslation(top->x - 50, top->y - 100);
  m_sign->Render(renderer);
}
