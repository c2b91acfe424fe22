#pragma once

#include <algorithm>
#include <cmath>

namespace platform {

// A rectangle whose edges may lie between pixels.
struct Box {
  double x = 0, y = 0, width = 0, height = 0;

  double right() const { return x + width; }
  double bottom() const { return y + height; }
  bool isEmpty() const { return !(width > 0 && height > 0); }
  bool holds(double px, double py) const { return px >= x && py >= y && px < right() && py < bottom(); }

  static Box between(double x0, double y0, double x1, double y1) { return {x0, y0, x1 - x0, y1 - y0}; }
  Box moved(double dx, double dy) const { return {x + dx, y + dy, width, height}; }
  Box scaled(double scale) const { return {x * scale, y * scale, width * scale, height * scale}; }
  // All the pixels that it touches.
  Box whole() const { return between(std::floor(x), std::floor(y), std::ceil(right()), std::ceil(bottom())); }

  bool operator==(const Box&) const = default;
};

inline Box unite(const Box& a, const Box& b) {
  if (a.isEmpty() || b.isEmpty()) return a.isEmpty() ? b : a;
  return Box::between(std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.right(), b.right()),
                      std::max(a.bottom(), b.bottom()));
}

inline Box intersect(const Box& a, const Box& b) {
  const Box both = Box::between(std::max(a.x, b.x), std::max(a.y, b.y), std::min(a.right(), b.right()),
                                std::min(a.bottom(), b.bottom()));
  return both.isEmpty() ? Box{} : both;
}

}  // namespace platform
