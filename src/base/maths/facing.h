#pragma once

#include <cstdint>
#include <string_view>

struct kv_Vector3D;

// The directions that an animated model can face, as bits. Model files hold the names; case counts.
struct kv_eDIR {
  enum : std::uint32_t {
    NONE = 0,
    LEFTDOWN = 1,
    RIGHTDOWN = 2,
    ALL = LEFTDOWN | RIGHTDOWN,
    RIGHTUP = 4,
    LEFTUP = 8,
    LD = LEFTDOWN,
    RD = RIGHTDOWN,
    RU = RIGHTUP,
    LU = LEFTUP,
    DEFAULT = LEFTDOWN,
  };
  static constexpr std::uint32_t ANI_DIR_LIST[] = {LEFTDOWN, RIGHTDOWN};          // have an animation of their own
  static constexpr std::uint32_t SIGNAL_DIR_LIST[] = {LEFTDOWN, RIGHTDOWN, ALL};  // animation signals are stored under
  static constexpr std::uint32_t BASE_DIR_LIST[] = {LEFTDOWN, RIGHTDOWN};

  static const kv_Vector3D* UINT_VECTORS(std::uint32_t dir);  // of length 1; null for a direction that has none

  static std::string_view toString(std::uint32_t dir);  // empty for a value without a name
  static std::uint32_t toUint(std::string_view name);   // 0xFFFFFFFF for "NONE" and for a name that there is not
};
