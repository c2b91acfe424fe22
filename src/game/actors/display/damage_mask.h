#pragma once

#include <cstdint>

// What kind of blow a number stands for. These are the numbers of bits: a mask has 1 << member for each that applies.
struct kv_EDamageMask {
  enum : int {
    NIL,
    BM_DAMAGE,
    BM_DAMAGE_TO_MOB,
    BM_DAMAGE_TO_PC,
    BM_POSITIVE,  // a gain
    BM_CRITICAL,
    BM_CONDITION,  // of a conditional effect
    BM_MISS,
    BM_IMMUNE,
    BM_PERIODIC,
    BM_OVERKILL,
    MAX
  };
};

template <class... Bits>
constexpr std::uint32_t damageMask(Bits... bits) {
  return (0u | ... | (1u << bits));
}
