#pragma once

#include <cstdint>

#include "objects/ref.h"

// Loads what a battle will need ahead of time, and keeps it. So far there is none.
class ActorCashManager final : public kv_IBase {
 public:
  static inline ActorCashManager* INST = nullptr;

  void RegistFromLayer(std::uint32_t /*layer*/, std::uint32_t /*actorBitMask*/) {}
  void RegistCaching_Class(int /*classCID*/, int /*gender*/) {}
  void RegistCaching_Skill(int /*skillCID*/) {}
};
