#pragma once

#include "objects/ref.h"

// The numbers that rise from those who are hit. So far there is none.
class kv_DamageEntityMgr final : public kv_IBase {
 public:
  static inline kv_DamageEntityMgr* INST = nullptr;
  void Clear() {}
};
