#pragma once

#include "base/maths/numbers.h"

// Cuts an amount into whole numbers, one for each blow of its action. What one loses by rounding the next makes up for,
// so that they add up to the amount.
class BlowShares {
 public:
  int next(int amount, double progress) {
    const double before = m_given;
    m_given = kv_Round(amount * progress);
    return kv_ToInt(m_given - before);
  }

 private:
  double m_given = 0;
};
