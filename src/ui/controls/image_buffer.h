#pragma once

#include "objects/object.h"

// The textures of pictures that controls load by their paths. It holds none yet.
class kv_ImageInstantBuffer final : public kv_IBase {
 public:
  explicit kv_ImageInstantBuffer(int /*capacity*/) {}
};
