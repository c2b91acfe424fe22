#pragma once

#include "ui/screens/layer_manager.h"

// The game's one UI manager. It has no registry of screens yet.
class kv_UIMgr final : public kv_baseUIMgr {
 public:
  static inline kv_UIMgr* INST = nullptr;
  kv_UIMgr() { INST = this; }

 private:
  ~kv_UIMgr() override { INST = nullptr; }
};
