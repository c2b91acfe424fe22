/*
 * Draws a place on the world map: its model, its name, and marks for a lock, a mission or fishing.
 * SetSpotState() picks an animation, BeginUpdate() notices its end, and onAnimationEnded() moves
 * on to the next state or reports that the spot has closed. The name is a UI layer of its own that
 * arrives by callback, so text and labels may come in either order. In drawing, BeginRender() and
 * EndRender() form a pair around InRender(): the first pushes a colour and a matrix, and the last
 * pops them.
 */
#include "game/fillers/figures/worldmap_spot.h"

#include "data/constants/const_vars.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/text_l10n.h"
#include "model/model.h"
#include "model/shared_resource.h"
#include "render/render_stacks.h"
#include "ui/core/ui_args.h"
#include "ui/screens/owned_screen.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using V = kv_ConstVars;

namespace {

constexpr double CLOSED_GREY = 0.2, CLOSED_WATER_GREY = 0.135;

// Null while the shared material is not there or when it has no such cell.
const kv_MaterialUV* markCell(int mark) {
  const kv_Resource_Material* const marks =
      qd_SharedResource::INST ? qd_SharedResource::INST->UICommonMaterial() : nullptr;
  return marks ? marks->Get(mark) : nullptr;
}

// The place of its upper left corner.
void renderMark(kv_IRenderer& renderer, int mark, double x, double y, double scale = 1) {
  // Goes to the shared material without a check, so callers must first have got a cell from
  // markCell().
  qd_SharedResource::INST->UICommonMaterial()->RenderUtil(renderer, mark, kv_ToInt(x), kv_ToInt(y), scale, scale);
}

}  // namespace

UI_WorldmapSpot::UI_WorldmapSpot(std::uint32_t id, int cid, int entityType, kv_Call<int> closed)
    : kv_FsmEntity(id, cid, entityType, 0), m_Func_Closed(std::move(closed)) {
  // The layer counts as there only when the code is kv_S_OK. Until then both labels are null, and
  // all code that uses them checks for it.
  m_layerStage = kv_UIMgr::INST->CreateUI(V::WORLDMAPSPOT_RES_SPOT_STAGE, nullptr, UILayerGroup::NORMAL,
                                          {this, [this](int code, kv_CoreLayerUI* layer) {
                                             if (code == kv_S_OK) onStageLoaded(*layer);
                                           }});
}

void UI_WorldmapSpot::dispose() {
  kv_DestroyOwned(m_layerStage);
  // The labels belong to the layer destroyed above and must not be used after it.
  m_labelInableStage = m_labelDisableStage = nullptr;
  m_Func_Closed = nullptr;
  kv_FsmEntity::dispose();
}

// --- Its name ---

void UI_WorldmapSpot::onStageLoaded(kv_CoreLayerUI& layer) {
  // The name takes no input, so it does not catch what is meant for the spot.
  layer.SetInputEnable(false);
  layer.bind("label_inable_stage", m_labelInableStage);
  layer.bind("label_disable_stage", m_labelDisableStage);
  showStage();
}

void UI_WorldmapSpot::SetStage(std::uint32_t textId) {
  m_nStageTID = textId;
  // Before the layer has loaded this changes nothing on screen; onStageLoaded() calls it again
  // with the id kept here.
  showStage();
}

void UI_WorldmapSpot::showStage() {
  for (const auto& label : {m_labelInableStage, m_labelDisableStage})
    if (label) label->setText(kv_TextL10N::INST().Get(m_nStageTID));
}

// --- Its model ---

bool UI_WorldmapSpot::Load(std::string_view path) { return !Model() && kv_FsmEntity::Load(path); }

// It starts anew what shall go on.
void UI_WorldmapSpot::LoadedCall() {
  kv_FsmEntity::LoadedCall();
  // A repeating animation would have no end, and BeginUpdate() depends on one to change states and
  // to report the closing.
  for (const auto& [key, animation] : Model()->FrameAnimations()) animation->TimeController().setIsRepeat(false);
}

const kv_Rectangle* UI_WorldmapSpot::PickAABB() const {
  return IsModelReady() ? &Model()->Core()->PickAABB() : nullptr;
}

const kv_Rectangle* UI_WorldmapSpot::ViewAABB() const {
  return IsModelReady() ? &Model()->Core()->ViewAABB() : nullptr;
}

// Looked up at each call, so a state set before the model has loaded takes effect as soon as it is
// there.
kv_Resource_MeshANI* UI_WorldmapSpot::GetCurAnimation() const {
  return Model() ? Model()->Get(m_animationType, kv_eDIR::LEFTDOWN) : nullptr;
}

// --- Its states ---

void UI_WorldmapSpot::SetSpotState(int state) {
  m_NextSpotState = state == STATE_OPEN || state == STATE_CLICK ? STATE_IDLE : STATE_NONE;
  if (m_SpotState != STATE_CLOSE) m_SpotState = state;
  m_animationType = kv_FsmType::MakeAnimationType(state, 0);
  SetCurStateType(state, m_animationType);
}

bool UI_WorldmapSpot::BeginUpdate(double elapsed) {
  // A timeline that uses up less than the elapsed time has come to its end: 10 of 33, for
  // instance.
  if (CharTimeLine().Update(elapsed) < elapsed) onAnimationEnded();
  // Asked only now, because the closed callback may have disposed of the spot.
  return !IsGone() && kv_FsmEntity::BeginUpdate(elapsed);
}

void UI_WorldmapSpot::onAnimationEnded() {
  kv_Resource_MeshANI* const animation = GetCurAnimation();
  if (!animation) return;
  // Starting over is all that idle needs: it has no next state, so it plays again and again.
  animation->TimeController().Reset();
  if (m_NextSpotState != STATE_NONE) return SetSpotState(m_NextSpotState);
  if (m_SpotState != STATE_CLOSE) return;
  // Set before the call, so the closing is reported once. The callback is copied because dispose()
  // clears the member, and the callback may call that.
  m_SpotState = STATE_NONE;
  const kv_Call<int> closed = m_Func_Closed;
  closed(CID());
}

// --- Drawing ---

bool UI_WorldmapSpot::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  // All checks come before the first push, so a false result leaves both stacks as they were.
  if (IsGone() || !Visible() || LocalScale().x == 0 || LocalScale().y == 0 || !IsModelReady()) return false;
  kv_ColorStack::Push(Model()->Core()->LocalColor());
  kv_MatrixStack::Push();
  kv_MatrixStack::Current().prependTranslation(CurPos().x, CurPos().y);
  kv_MatrixStack::Current().prepend(Model()->Core()->LocalMatrix());
  if (VisibleEffect()) renderEffects(renderer, DepthType::back);
  return true;
}

void UI_WorldmapSpot::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  kv_Resource_MeshANI* const animation = GetCurAnimation();
  if (animation) {
    // The grey has a stack entry of its own, so it falls on the model and not on the marks or the
    // name.
    kv_ColorStack::Push();
    if (!Enabled()) kv_ColorStack::Current().concatGrayScale(CLOSED_GREY);
    animation->Render(renderer, nullptr);
    kv_ColorStack::Pop();
  }
  // An open spot with a new mission shows neither marks nor name until its animation has a frame.
  // A closed one does not wait.
  if (Enabled() && m_isNewMission && !(animation && animation->GetCurFrame())) return;
  // Must come before the layer is rendered, as it also decides which of the two labels is visible.
  renderMarks(renderer);
  if (m_layerStage && !m_bSeledted) m_layerStage->Render(renderer, kv_UIMgr::INST->RendererArgs());
  if (m_eFishingPlaceType != FISHING_NONE) renderFishingMark(renderer);
}

void UI_WorldmapSpot::renderMarks(kv_IRenderer& renderer) const {
  if (m_labelInableStage) m_labelInableStage->SetVisible_NoAnim(Enabled());
  if (m_labelDisableStage) m_labelDisableStage->SetVisible_NoAnim(!Enabled());
  const int mark = Enabled() ? V::WORLDMAPSPOT_MATERIAL_MISSION : V::WORLDMAPSPOT_MATERIAL_LOCK;
  const kv_MaterialUV* const cell = !Enabled() || m_isNewMission ? markCell(mark) : nullptr;
  if (!cell) return;
  // The mission mark stands above and to the left, the lock in the middle. A cell of 40 by 50 puts
  // the first at -55, -80 and the second at -20, -25.
  if (Enabled()) renderMark(renderer, mark, -cell->width / 2 - 35, -(cell->height + 30));
  else renderMark(renderer, mark, -cell->width / 2, -cell->height / 2);
}

void UI_WorldmapSpot::renderFishingMark(kv_IRenderer& renderer) const {
  const int mark = V::WORLDMAPSPOT_MATERIAL_FISHING;
  const kv_MaterialUV* const cell = markCell(mark);
  if (!cell) return;
  kv_ColorStack::Push();
  if (m_eFishingPlaceType == FISHING_CLOSE) kv_ColorStack::Current().concatGrayScale(CLOSED_WATER_GREY);
  // To the right of the middle: a cell 40 wide starts at 40. With a height of 50 it is drawn at
  // -80 in full size when selected, else at -35 in half size.
  const double x = -cell->width / 2 + 60;
  if (m_bSeledted) renderMark(renderer, mark, x, -(cell->height + 30));
  else renderMark(renderer, mark, x, -(cell->height - 15), 0.5);
  kv_ColorStack::Pop();
}

// Effects in front of it take its height as well.
void UI_WorldmapSpot::EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  // Relies on BeginRender() having returned true: it pushed both entries and found the model
  // ready, which is used again below.
  kv_ColorStack::Pop();
  kv_MatrixStack::Pop();
  if (!VisibleEffect() || !hasEffects(DepthType::front)) return;
  const kv_Pushed pushed;
  // The spot's own matrix is gone by now, so the place is built up anew. With y 100 and z -20 the
  // effects stand at 80, and a perspective scale of 0.25 enlarges them by 1.25.
  kv_MatrixStack::Current().prependTranslation(CurPos().x, CurPos().y + CurPos().z);
  kv_MatrixStack::Current().prependScale(1 + PerspectiveScale().x, 1 + PerspectiveScale().y);
  kv_MatrixStack::Current().prepend(Model()->Core()->LocalMatrix());
  kv_ColorStack::Current().concat(Model()->Core()->LocalColor());
  renderEffects(renderer, DepthType::front);
}

// For a spot that is only looked at: it has id 0 and no closed callback. It starts by opening and
// goes on to idle by itself. State and name may be set while the model and the layer are still
// loading, since both are kept until then.
kv_Ref<UI_WorldmapSpot> makeShownSpot(const kv_WorldmapSpotInfoType& row) {
  const auto spot = kv_MakeEntity<UI_WorldmapSpot>(0u, int(row.m_cidKey), int(EntityType::PROP), nullptr);
  spot->Load(row.m_Resource_Info.m_Resource_BinFile);
  spot->SetSpotState(UI_WorldmapSpot::STATE_OPEN);
  spot->SetStage(std::uint32_t(row.m_nStageTID));
  return spot;
}
