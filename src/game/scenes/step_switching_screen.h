#pragma once

#include <vector>

#include "game/scenes/core_scene.h"
#include "objects/call.h"

class kv_CoreLayerUI;
class kv_Tween;

// A zooming cross-fade of half a second between the world and a full-screen interface. It draws the two layers below
// it and takes all input; at its end it calls back, leaves and disposes of itself.
//   const auto fade = kv_Make<Step_SwitchingScreen>();
//   kv_EngineINST->Enter(fade, true);
//   fade->Start(false, kv_UIMgr::INST->LastestFullScreenActivated(), done);
class Step_SwitchingScreen final : public kv_CoreScene {
 public:
  Step_SwitchingScreen();
  void dispose() override;

  // True: from the world to the interface. False: from that screen back to the world. While it plays this is Stop().
  void Start(bool bActive, kv_CoreLayerUI* lastestUI, kv_Call<> done = nullptr);
  void Stop();  // completes at once

  double Fading = 0;  // up to 1

  int EPriority() const override { return kv_EScenePriority::HIGH; }  // the UI manager's: the later one is above
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }

 private:
  using Pictures = std::vector<kv_Weak<kv_IRenderable>>;  // the lowest first

  ~Step_SwitchingScreen() override;
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void draw(kv_IRenderer& renderer, const Pictures& pictures, double opacity) const;

  const kv_Rectangle m_view;
  Pictures m_before, m_after;
  kv_Call<> m_done;
  kv_Ref<kv_Tween> m_tween;  // while it plays
};
