/*
 * Dims what lies behind a popup from its activation until it is deactivated or disposed of, and
 * then stops the effects that the popup owns.
 */
#include "ui/screens/popup_ui.h"

#include "base/maths/numbers.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/render_helper.h"
#include "engine/vars.h"

void Popup_UI::dispose() {
  endEffects();
  kv_CoreLayerUI::dispose();
}

void Popup_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_dims = !IsFullScreen();
}

void Popup_UI::DeActivedCall() {
  endEffects();
  kv_CoreLayerUI::DeActivedCall();
}

void Popup_UI::moveToMiddle() {
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  // A view 1000 wide and a popup 400 wide give x = 300; a popup larger than the view gets a
  // negative place.
  MoveTo(kv_ToInt((view.width - width()) / 2), kv_ToInt((view.height - height()) / 2));
}

void Popup_UI::endEffects() {
  m_dims = false;
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(this);
}

// In the popup's colour, so that it fades with it.
bool Popup_UI::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!kv_CoreLayerUI::BeginRender(renderer, args)) return false;
  if (!m_dims) return true;
  // LIGHT puts its alpha into the top byte of black: 0.5 would give 127 << 24, which is
  // 0x7F000000.
  if (m_shade == DARK) qd_RenderHelper::RenderDimmedScreen(renderer);
  else qd_RenderHelper::RenderDimmedScreen(renderer, std::uint32_t(kv_Vars::BACKBLACKALPHA * 0xFF) << 24);
  return true;
}
