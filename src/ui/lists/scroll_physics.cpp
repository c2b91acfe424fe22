/*
 * Averages the recent velocities of a drag, and works out from a velocity where the content comes
 * to rest and how long that takes.
 */
#include "ui/lists/scroll_physics.h"

#include <algorithm>
#include <cmath>

#include "base/maths/numbers.h"

void kv_VelocitySamples::add(double velocity) {
  if (m_count == MAXIMUM_SAVED_VELOCITY_COUNT) std::shift_left(m_saved.begin(), m_saved.end(), 1), --m_count;
  // What was current becomes the newest saved one, so the first call saves the initial 0: after a
  // single add(1), take() gives 2.33 / 3.33, about 0.7.
  m_saved[std::size_t(m_count++)] = m_current;
  m_current = kv_FiniteOrZero(velocity);
}

double kv_VelocitySamples::take() {
  double sum = m_current * CURRENT_VELOCITY_WEIGHT, weights = CURRENT_VELOCITY_WEIGHT;
  for (int i = 0; i < m_count; ++i) {
    sum += m_saved[std::size_t(i)] * VELOCITY_WEIGHTS[i];
    weights += VELOCITY_WEIGHTS[i];
  }
  *this = {};
  return sum / weights;
}

bool kv_Throw::isFastEnough(double velocity) { return std::abs(kv_FiniteOrZero(velocity)) > MINIMUM_VELOCITY; }

kv_Throw kv_Throw::from(double position, double velocity, kv_ScrollRange range, bool passesEdges) {
  const double decay = std::log(FRICTION);
  // When the whole throw stays in the range, the sum over the milliseconds has a closed form: from
  // position 600 at velocity 1 it ends near 110.5 after about 1.95 seconds.
  if (const double target = position + (velocity - MINIMUM_VELOCITY) / decay; range.contains(target))
    return {target, std::log(MINIMUM_VELOCITY / std::abs(velocity)) / decay / 1000};

  int ms = 0;
  // Otherwise it is stepped a millisecond at a time, since the friction changes at the edge, or
  // the throw ends there.
  while (isFastEnough(velocity)) {
    position -= velocity;
    ++ms;
    if (range.contains(position)) velocity *= FRICTION;
    else if (passesEdges) velocity *= FRICTION * EXTRA_FRICTION;
    else return {std::clamp(position, range.min, range.max), ms / 1000.0};
  }
  return {position, ms / 1000.0};
}
