#pragma once

#include <cstdint>

// What an actor's state effects still allow it.
class kv_Restriction {
 public:
  bool IsMove() const { return true; }
  bool IsSkill() const { return true; }
  bool IsNormalAttack() const { return true; }
};

// The time in which an actor is being thrown about.
class vs_PhysicalRestriction {
 public:
  bool IsRestriction(std::int64_t /*now*/) const { return false; }
};
