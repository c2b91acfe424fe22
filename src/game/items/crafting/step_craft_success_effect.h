#pragma once

#include "game/places/darkened_scene.h"

class LayerCraftSucessUI;
class kv_CoreEntity;

// Darkens everything behind the window in which a building makes something, and draws that window, which calls
// ForceLeave() when the thing is made. It is given the window's id, since the window belongs to the UI manager.
//   const auto effect = kv_Make<Step_CraftSucessEffect>(window->GetID());
//   effect->PlayDarkness(0.6, building);
//   kv_EngineINST->Enter(effect);
//   effect->setFunctionComplete({this, [this] { showResult(); }});
class Step_CraftSucessEffect final : public DarkenedScene {
 public:
  explicit Step_CraftSucessEffect(std::uint32_t layerId) : m_layerId(layerId) {}
  std::uint32_t layerId() const { return m_layerId; }
  void dispose() override;

  void PlayDarkness(double darkness, const kv_CoreEntity* building);  // the window has been given the building
  void ForceLeave();
  void setFunctionComplete(kv_Call<> done) { m_FnComplete = std::move(done); }  // once, when all has faded

  int EPriority() const override { return kv_EScenePriority::HIGH; }  // the UI manager's: the later one is above
  bool OnEntering() override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 private:
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void onFaded();

  const std::uint32_t m_layerId;
  kv_Weak<LayerCraftSucessUI> m_layer;
  bool m_IsActive = false;
  kv_Ref<kv_Tween> m_TweenerBlackScreen, m_TweenerBuildingOpacity;
  kv_Call<> m_FnComplete;
};
