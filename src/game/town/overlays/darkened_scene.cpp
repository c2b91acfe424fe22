/*
 * Draws a scene over a black layer whose strength follows a fade, and leaves together with the
 * scene that ran when it was entered.
 */
#include "game/town/overlays/darkened_scene.h"

#include "base/maths/numbers.h"
#include "base/time/tween.h"
#include "engine/core_engine.h"
#include "render/render_stacks.h"

bool DarkenedScene::OnEntering() {
  if (Step_CoreRunning* const place = running()) place->add<&DarkenedScene::leave>(kv_CoreScene::EVENT_Leave, this);
  return Step_CoreRunning::OnEntering();
}

void DarkenedScene::leave() { kv_EngineINST->Leave(this); }

kv_Ref<kv_Tween> DarkenedScene::fade(double from, double to, double seconds) {
  // Set at once, so that a frame drawn before the tween's first step already shows the start.
  m_fading = from;
  kv_Ref<kv_Tween> tween = kv_Tween::fromPool(seconds, kv_Transitions::EASE_OUT_BACK);
  tween->animate<&DarkenedScene::Fading, &DarkenedScene::setFading>(this, to);
  kv_Juggler::INST->add(tween);
  return tween;
}

int DarkenedScene::darknessAlpha() const {  // the easing overshoots
  // A darkness of 0.5 at a fading of 0.2 gives 255 * 0.5 * 0.8 = 102. A fading of 1.1 counts as 1
  // and gives 0.
  return kv_ToInt(255 * std::clamp(m_darkness * std::max(0.0, 1 - m_fading), 0.0, 1.0));
}

void DarkenedScene::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (kv_RunningScene()) {
    const kv_Rectangle view = kv_EngineINST->GetViewPort();
    renderer.FillRect(0, 0, kv_ToInt(std::ceil(view.width)), kv_ToInt(std::ceil(view.height)),
                      std::uint32_t(darknessAlpha()) << 24, true);
  }
  const kv_Pushed pushed;
  // Scaled only after the fill, which has to cover the viewport in its own size.
  kv_MatrixStack::Current().prependScale(GetSceneScaling(), GetSceneScaling());
  InRender(renderer, args);
}
