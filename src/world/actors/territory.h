#pragma once

#include <cstdint>

// The room that an actor takes: for the rules the square inside its collision circle, on the screen half as high.
struct kv_Territory {
  static kv_Territory of(std::uint32_t collisionRadius);

  int halfSide = 0;
  int visualHalfHeight = 0;
};

namespace qd_StateHelper {

int Calc_AspectCollistion(std::uint32_t collisionRadius);  // the visual half height

}  // namespace qd_StateHelper
