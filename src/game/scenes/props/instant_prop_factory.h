#pragma once

#include "objects/ref.h"

// A running scene's pools of dropped items. So far it makes none.
class kv_InstantPropFactory final : public kv_IBase {
 public:
  void Clear() {}
};
