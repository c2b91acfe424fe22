#pragma once

#include "engine/core_engine.h"
#include "engine/empty_scene.h"

// The first running scene.
class Step_Login final : public kv_EmptySceneOf<kv_IRunningScene> {
 public:
  void setSceneScale(double) override {}
  double SceneScale() const override { return 1; }
  double GetSceneScaling() const override { return 1; }
  kv_Rectangle GetSceneViewPort() const override { return kv_EngineINST->GetViewPort(); }
  kv_IMap* World() const override { return nullptr; }
  kv_EntityFactory* EntityFactory() const override { return nullptr; }
  kv_CoreEntity* Player() const override { return nullptr; }
  int ProcessPickingEntity(kv_FsmEntity&, int) override { return kv_ReturnCodeType::S_OK_CONTINUE; }
};
