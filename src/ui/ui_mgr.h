#pragma once

#include "engine/empty_scene.h"

// The layer of all screens. There are none yet.
class kv_UIMgr final : public kv_EmptyScene {
 public:
  static inline kv_UIMgr* INST = nullptr;
  kv_UIMgr() { INST = this; }

  void Initialize() {}
  void DestoryForce() {}
  int EPriority() const override { return kv_EScenePriority::HIGH; }

 private:
  ~kv_UIMgr() override { INST = nullptr; }
};
