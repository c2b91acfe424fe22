#pragma once

#include <cstdint>

// Whom an actor has been hurt by, and how much.
class vs_Aggro {
 public:
  void add(std::uint32_t /*attackerUid*/, double /*points*/) {}
};
