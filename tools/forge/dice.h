#pragma once

#include <cstdint>
#include <random>

// The same throws for the same seed with every compiler, which the standard's distributions don't promise. So draw one
// in a statement: the order of arguments is the compiler's too.
class Dice {
 public:
  explicit Dice(std::uint32_t seed) : m_engine(seed) {}

  double between(double least, double most) { return least + (most - least) * (double(m_engine()) / 0x1p32); }
  double within(double reach) { return between(-reach, reach); }
  bool chance(double share) { return between(0, 1) < share; }
  const auto& oneOf(const auto& list) { return list[m_engine() % list.size()]; }

 private:
  std::mt19937 m_engine;
};
