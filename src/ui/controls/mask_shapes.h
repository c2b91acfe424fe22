#pragma once

#include <array>

#include "base/maths/geometry.h"
#include "platform/pictures/bitmap.h"

// The shapes of a texture mask, in pixels of its picture. `cut` fills the canvas with what a shape leaves of the
// picture's texels, with smooth edges. The two have the same size, at most 128 a side; `scale` is texels a pixel.
// Nothing is allocated once a pie of as many corners has been cut: a battle cuts a dozen in every frame.

inline constexpr int kv_MASK_MAX_SIDE = 128;

// A fan about the centre, whose straight sides touch the circle of that radius from outside.
struct kv_PieShape {
  kv_Point centre;
  double radius = 0;
  double rotation = 0;   // where it begins: radians from the x axis towards the y axis
  double direction = 1;  // -1: it runs the other way
  int sides = 3;         // of a whole turn
  double fraction = 0;   // of a whole turn, from 0 to 1

  bool looksLike(const kv_PieShape& other) const;  // but for an edge less than half a pixel away
  void cut(const platform::Pixels& texels, kv_Point scale, platform::Pixels& canvas) const;
  bool operator==(const kv_PieShape&) const = default;
};

// A disc whose opacity goes from the first alpha to the second between two ratios: 0 is its centre and 255 its rim.
struct kv_CircleShape {
  using Stops = std::array<double, 2>;
  kv_Point centre;
  double radius = 0;
  Stops alphas{1, 1}, ratios{0, 255};

  void cut(const platform::Pixels& texels, kv_Point scale, platform::Pixels& canvas) const;
};
