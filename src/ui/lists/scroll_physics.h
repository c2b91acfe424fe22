#pragma once

#include <array>

// The sums of kinetic scrolling, for one axis. Velocities are the finger's, in points per millisecond: a positive one
// lowers the position.

struct kv_ScrollRange {
  double min = 0, max = 0;
  bool contains(double position) const { return position >= min && position <= max; }
};

// The velocities of the last updates of a drag.
class kv_VelocitySamples {
 public:
  static constexpr int MAXIMUM_SAVED_VELOCITY_COUNT = 4;
  static constexpr double CURRENT_VELOCITY_WEIGHT = 2.33;
  static constexpr double VELOCITY_WEIGHTS[MAXIMUM_SAVED_VELOCITY_COUNT] = {1, 1.33, 1.66, 2};  // oldest first

  void add(double velocity);  // one that is not finite counts as 0
  double take();              // their weighted average; none is left

 private:
  std::array<double, MAXIMUM_SAVED_VELOCITY_COUNT> m_saved{};
  int m_count = 0;
  double m_current = 0;
};

// Where content that is let go comes to rest, and after how long.
struct kv_Throw {
  static constexpr double MINIMUM_VELOCITY = 0.02;
  static constexpr double FRICTION = 0.998, EXTRA_FRICTION = 0.95;  // a millisecond; the second on top, past an edge

  static bool isFastEnough(double velocity);
  static kv_Throw from(double position, double velocity, kv_ScrollRange range, bool passesEdges);

  double target, seconds;
};
