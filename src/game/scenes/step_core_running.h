#pragma once

#include "game/scenes/core_scene.h"

// The base of every running scene. So far it is one without a world.
class Step_CoreRunning : public kv_CoreSceneOf<kv_IRunningScene> {
 public:
  static constexpr int STATE_LEAVING = 5;
  int GetSceneState() const { return m_sceneState; }
  void SetSceneState(int state) { m_sceneState = state; }

  void OnLeaving() override;
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }

  void setSceneScale(double) override {}
  double SceneScale() const override { return 1; }
  double GetSceneScaling() const override { return 1; }
  kv_Rectangle GetSceneViewPort() const override;
  kv_IMap* World() const override { return nullptr; }
  kv_EntityFactory* EntityFactory() const override { return nullptr; }
  int ProcessPickingEntity(kv_FsmEntity&, int) override { return kv_ReturnCodeType::S_OK_CONTINUE; }

 protected:
  void PopupConfirmExit();  // asks whether to end the application

 private:
  int m_sceneState = 0;
};
