/*
 * Darkens the scene behind a window found by its id, keeps that window updated and drawn enlarged,
 * and fades both out at the end. PlayDarkness() has to be called too, since InRender() draws no
 * window until m_IsActive is set. ForceLeave() starts two tweens, and the end of the second runs
 * the caller's function and leaves the scene. The window is held weakly, so it is locked before
 * use.
 */
#include "game/items/crafting/step_craft_success_effect.h"

#include "base/time/tween.h"
#include "engine/core_engine.h"
#include "engine/mouse.h"
#include "game/items/crafting/craft_success_layer.h"
#include "render/render_stacks.h"
#include "ui/core/ui_args.h"
#include "ui/ui_mgr.h"

namespace {
constexpr double FADE_IN_SECONDS = 1, FADE_OUT_SECONDS = 0.6, LAYER_SCALE = 1.25;
}

void Step_CraftSucessEffect::dispose() {
  // The member is null before its tween is disposed of, and the exchanged reference holds the
  // tween until the call is over.
  for (kv_Ref<kv_Tween>* tween : {&m_TweenerBlackScreen, &m_TweenerBuildingOpacity})
    kv_SafeDispose(std::exchange(*tween, nullptr).get());
  DarkenedScene::dispose();
}

void Step_CraftSucessEffect::PlayDarkness(double darkness, const kv_CoreEntity*) {
  m_IsActive = true;
  setDarkness(darkness);
  m_TweenerBlackScreen = fade(1, 0, FADE_IN_SECONDS);
}

bool Step_CraftSucessEffect::OnEntering() {
  const bool isEntered = DarkenedScene::OnEntering();
  auto* const layer = dynamic_cast<LayerCraftSucessUI*>(kv_UIMgr::INST->Find(m_layerId));
  m_layer = layer;
  if (!layer) return isEntered;
  layer->SetInitData();
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  // The window is placed in scaled units, so the viewport is divided first: at a scene scale of 1,
  // a view 1000 wide is 800 units, and a window 400 wide goes to x = 200.
  const double scale = GetSceneScaling() * LAYER_SCALE;
  layer->MoveTo(kv_ToInt((view.width / scale - layer->width()) / 2),
                kv_ToInt((view.height / scale - layer->height()) / 2));
  return isEntered;
}

void Step_CraftSucessEffect::ForceLeave() {
  kv_SafeDispose(m_TweenerBlackScreen.get());  // it may still be fading in
  m_TweenerBlackScreen = fade(0, 1, FADE_OUT_SECONDS);
  m_TweenerBuildingOpacity = kv_Tween::fromPool(FADE_OUT_SECONDS, kv_Transitions::EASE_OUT_BACK);
  if (const auto layer = m_layer.lock())
    m_TweenerBuildingOpacity->animate<&LayerCraftSucessUI::Opacity, &LayerCraftSucessUI::setOpacity>(layer.get(), 0);
  m_TweenerBuildingOpacity->onComplete = {this, [this] { onFaded(); }};
  kv_Juggler::INST->add(m_TweenerBuildingOpacity);
}

void Step_CraftSucessEffect::onFaded() {
  // The caller's function or leave() may drop the last reference to this scene, which has to last
  // until the end of the method.
  const kv_Ref held(this);
  m_IsActive = false;
  m_TweenerBuildingOpacity = nullptr;
  std::exchange(m_FnComplete, nullptr)();
  leave();
}

int Step_CraftSucessEffect::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  if (const auto layer = m_layer.lock()) layer->OnMouseDown(mouse.CurPos(), mouse);
  return kv_ReturnCodeType::S_OK_BREAK;
}

void Step_CraftSucessEffect::InUpdate(double elapsed) {
  if (const auto layer = m_layer.lock()) layer->Update(elapsed);
  else leave();  // nobody would end it
}

void Step_CraftSucessEffect::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  const auto layer = m_layer.lock();
  if (!m_IsActive || !layer) return;
  kv_MatrixStack::Current().prependScale(LAYER_SCALE, LAYER_SCALE);
  layer->Render(renderer, kv_UIMgr::INST->RendererArgs());
}
