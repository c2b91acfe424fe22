#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/pictures/bitmap.h"

namespace platform {

// A drawing of filled and stroked figures. Figures are added until a fill or a stroke paints and ends them; where two
// of them overlap, a fill leaves a hole.
class Shape final : public kv_IBase {
 public:
  void rectangle(double x, double y, double width, double height) { add(Step::Rectangle, {x, y, width, height}); }
  void circle(double x, double y, double radius) { add(Step::Circle, {x, y, radius, 0}); }
  void line(double x0, double y0, double x1, double y1) { add(Step::Line, {x0, y0, x1, y1}); }
  struct Point {
    double x, y;
  };
  void path(std::span<const Point> points, bool isClosed) {
    for (const Point& point : points) add(&point == points.data() ? Step::Move : Step::Draw, {point.x, point.y});
    if (isClosed) add(Step::Close, {});
  }

  void fill(std::uint32_t argb) { add(Step::Fill, {}, argb); }
  void fill(std::uint32_t top, std::uint32_t bottom, double y0, double y1) {  // fades between these heights
    add(Step::Fade, {y0, y1}, top);
    m_steps.back().bottom = bottom;
  }
  void fill(kv_Ref<Bitmap> tile) { add(Step::Tile, {}, 0, std::move(tile)); }                // repeated from the origin
  void stroke(double width, std::uint32_t argb, bool smooth = true, bool isRound = false) {  // its ends and corners
    add(Step::Stroke, {width, double(smooth), double(isRound)}, argb);
  }

  void clear() { m_steps.clear(); }

 private:
  friend class Bitmap;
  struct Step {
    enum Kind { Rectangle, Circle, Line, Move, Draw, Close, Fill, Fade, Tile, Stroke } kind;
    struct Numbers {
      double a = 0, b = 0, c = 0, d = 0;
    } numbers;
    std::uint32_t argb, bottom = 0;
    kv_Ref<Bitmap> tile;
  };
  void add(Step::Kind kind, Step::Numbers numbers, std::uint32_t argb = 0, kv_Ref<Bitmap> tile = nullptr) {
    m_steps.push_back({kind, numbers, argb, 0, std::move(tile)});
  }
  std::vector<Step> m_steps;
};

}  // namespace platform
