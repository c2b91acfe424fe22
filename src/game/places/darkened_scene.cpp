/*
 * Draws a presentation over the darkened running scene and ties its life to the place: when that
 * sends its leave event, this layer leaves the engine too.
 */
#include "game/places/darkened_scene.h"

#include "base/time/tween.h"
#include "engine/core_engine.h"
#include "game/scenes/darkness.h"
#include "render/render_stacks.h"

bool DarkenedScene::OnEntering() {
  if (Step_CoreRunning* const place = running()) place->add<&DarkenedScene::leave>(kv_CoreScene::EVENT_Leave, this);
  return Step_CoreRunning::OnEntering();
}

void DarkenedScene::leave() { kv_EngineINST->Leave(this); }

kv_Ref<kv_Tween> DarkenedScene::fade(double from, double to, double seconds) {
  // Set at once, so that a frame drawn before the tween's first step already shows the starting
  // value.
  m_fading = from;
  kv_Ref<kv_Tween> tween = kv_Tween::fromPool(seconds, kv_Transitions::EASE_OUT_BACK);
  tween->animate<&DarkenedScene::Fading, &DarkenedScene::setFading>(this, to);
  kv_Juggler::INST->add(tween);
  return tween;
}

int DarkenedScene::darknessAlpha() const { return kv_DarknessAlpha(m_darkness, m_fading); }

void DarkenedScene::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // The darkening comes before the content, which therefore stays bright, and before the scaling,
  // which is meant for the content alone.
  if (kv_RunningScene()) kv_DarkenPicture(renderer, darknessAlpha());
  const kv_Pushed pushed;
  kv_MatrixStack::Current().prependScale(GetSceneScaling(), GetSceneScaling());
  InRender(renderer, args);
}
