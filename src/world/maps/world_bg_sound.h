#pragma once

#include "objects/object.h"

class kv_World;

// The music and the ambience of a map, which its environment names.
class kv_WorldBGSound final : public kv_IBase {
 public:
  explicit kv_WorldBGSound(kv_World&) {}

  void PlayAtAll([[maybe_unused]] int zoneCid) {}
  void PlayBaseAmb() {}
  void StopBaseAmb([[maybe_unused]] int fadeMs) {}
  void StopAtAll() {}
};
