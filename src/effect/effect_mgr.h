#pragma once

#include "objects/ref.h"

class kv_IRenderer;

// Plays sequence effects on the screen and in the world. None are known yet.
class kv_EffectMgr final : public kv_IBase {
 public:
  static inline kv_EffectMgr* INST = nullptr;
  kv_EffectMgr() { INST = this; }

  void Update(double) {}
  void RenderScreen(kv_IRenderer&, int /*depth*/) {}
  void DestoryForce() {}

 private:
  ~kv_EffectMgr() override { INST = nullptr; }
};
