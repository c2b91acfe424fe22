#pragma once

#include <random>

// What lasts as long as somebody wants it to. Among the ordinary tests it is short, and the environment makes it long:
//   TRIAL_SEED=any ./test trials -R Monkey --repeat until-fail:500
//   TRIAL_LENGTH=100 ./test trials -R LongGame
// Each tells its seed. TRIAL_SEED=… with that number does the same again.
class Trial {
 public:
  Trial();

  bool isLong() const { return m_length > 1; }
  int times(int usually) const { return usually * m_length; }
  int below(int limit) { return int(dice() % std::uint32_t(limit)); }

  const std::uint32_t seed;
  std::mt19937 dice{seed};

 private:
  const int m_length;
};
