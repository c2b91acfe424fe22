/*
 * Converts direction bits to names and back, and to unit vectors in the plane. Both name lookups
 * walk one table from the top and stop at the first match, so its order decides which name a
 * shared value gets.
 */
#include "base/maths/facing.h"

#include <numbers>

#include "base/maths/geometry.h"

namespace {

constexpr struct {
  std::uint32_t dir;
  // The long names stand before the short ones: LD and DEFAULT are also 1, and toString(1) has to
  // meet LEFTDOWN first.
  std::string_view name;
} names[] = {
    {kv_eDIR::LEFTDOWN, "LEFTDOWN"},
    {kv_eDIR::RIGHTDOWN, "RIGHTDOWN"},
    {kv_eDIR::ALL, "ALL"},
    {kv_eDIR::RIGHTUP, "RIGHTUP"},
    {kv_eDIR::LEFTUP, "LEFTUP"},
    {kv_eDIR::LD, "LD"},
    {kv_eDIR::RD, "RD"},
    {kv_eDIR::RU, "RU"},
    {kv_eDIR::LU, "LU"},
    {kv_eDIR::DEFAULT, "DEFAULT"},
};

}  // namespace

const kv_Vector3D* kv_eDIR::UINT_VECTORS(std::uint32_t dir) {
  constexpr double half = std::numbers::sqrt2 / 2;
  // Static, since callers get a pointer to them.
  static constexpr kv_Vector3D leftDown{-half, -half, 0}, rightDown{-half, half, 0};
  return dir == LEFTDOWN ? &leftDown : dir == RIGHTDOWN ? &rightDown : nullptr;
}

std::string_view kv_eDIR::toString(std::uint32_t dir) {
  if (dir == NONE) return "NONE";
  for (auto& entry : names)
    if (entry.dir == dir) return entry.name;
  return "";
}

std::uint32_t kv_eDIR::toUint(std::string_view name) {
  for (auto& entry : names)
    if (entry.name == name) return entry.dir;
  return 0xFFFFFFFF;
}
