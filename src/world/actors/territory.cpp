/*
 * Reduces a collision radius to the half side of the square inside its circle, and halves that in
 * whole numbers: 10 gives 7 and 3.
 */
#include "world/actors/territory.h"

#include "base/maths/numbers.h"

namespace {

int halfSideOf(double radius) { return kv_ToInt(std::sqrt(2 * radius * radius) / 2); }

}  // namespace

kv_Territory kv_Territory::of(std::uint32_t collisionRadius) {
  return {halfSideOf(collisionRadius), qd_StateHelper::Calc_AspectCollistion(collisionRadius)};
}

int qd_StateHelper::Calc_AspectCollistion(std::uint32_t collisionRadius) { return halfSideOf(collisionRadius) / 2; }
