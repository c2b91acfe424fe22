/*
 * Turns 16 words of state into 32-bit numbers and maps these onto ranges that include both ends.
 * Value() is the one source: a draw rewrites two words and moves the index, so the number of
 * earlier draws decides what a later one gives. ValueMinMax maps by remainder and Value4UDMinMax
 * by scaling, so the same draw can give different results in them.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

// A generator whose sequence depends on its 16 words of state only (WELL512a). Without a state it gives 0 for ever.
class kv_WellRandom {
 public:
  static constexpr int WELL_RAND_STATE_MAX = 16;
  static constexpr std::uint32_t WELL_RANGE_MAX = 0xFFFFFFFF;
  static constexpr std::uint32_t WELL_PERCENT_VALUE_MAX = 100;
  static constexpr std::uint32_t WELL_GENERATOR_NUM = 0xDA442D20;
  using State = std::array<std::uint32_t, WELL_RAND_STATE_MAX>;

  void setState(const State& state) { m_state = state; }

  std::uint32_t Value() {
    std::uint32_t a = m_state[m_index];
    std::uint32_t c = m_state[(m_index + 13) & 15];
    const std::uint32_t b = a ^ c ^ (a << 16) ^ (c << 15);
    c = m_state[(m_index + 9) & 15];
    c ^= c >> 11;
    a = m_state[m_index] = b ^ c;
    const std::uint32_t d = a ^ ((a << 5) & WELL_GENERATOR_NUM);
    // One step back in the ring of 16: from 0 it goes to 15.
    m_index = (m_index + 15) & 15;
    a = m_state[m_index];
    return m_state[m_index] = a ^ b ^ d ^ (a << 2) ^ (b << 18) ^ (c << 28);
  }

  // Each draws nothing and gives 0 where there is no choice.
  std::uint32_t ValueMax(std::uint32_t max) { return max == 0 ? 0 : ValueMinMax(0, max); }
  std::uint32_t ValueMinMax(std::uint32_t min, std::uint32_t max) {
    // The span is counted in 64 bits, as 0 to 0xFFFFFFFF has 2^32 values; in 32 bits that would
    // wrap to a division by zero.
    return max < min ? 0 : std::uint32_t(Value() % (std::uint64_t(max) - min + 1) + min);
  }
  std::uint32_t Value4UDMax(std::uint32_t max) { return max == 0 ? 0 : Value4UDMinMax(max, 0); }
  std::uint32_t Value4UDMinMax(std::uint32_t max, std::uint32_t min) {  // the maximum comes first
    if (max < min) return 0;
    const double places = double(max) - min + 1;
    // The largest draw divides to exactly 1. From 0 to 100 that gives 101, which the cap brings
    // back to 100.
    return std::uint32_t(std::min(std::uint64_t(Value() / double(WELL_RANGE_MAX) * places) + min, std::uint64_t(max)));
  }
  std::uint32_t Percent() { return Value4UDMax(WELL_PERCENT_VALUE_MAX); }

 private:
  State m_state{};
  std::uint32_t m_index = 0;
};
