// How the boxes and sketches of the skin are drawn.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "forge/layouts/skin.h"

namespace layouts {

namespace {

// The outline of the box, drawn in by so much on all sides and by `more` at the bottom.
Points rounded(const Look& box, Pair size, double inset, double more = 0) {
  // A quarter circle of 13 points stands for each corner; the straight sides come from joining one
  // corner's last point to the next one's first.
  constexpr int STEPS = 12;
  const double left = inset, top = inset, right = size[X] - inset, bottom = size[Y] - inset - more;
  Points points;
  for (std::size_t corner = 0; corner < 4; ++corner) {
    // The radius shrinks with the inset, so an inner outline stays parallel to the outer one: 10
    // drawn in by 1 leaves 9. It is capped at half of the box, so that arcs cannot overlap, and at
    // 0 where the inset exceeds it.
    const double radius = std::max(std::min({box.radii[corner] - inset, (right - left) / 2, (bottom - top) / 2}), 0.0);
    const double x = corner == 0 || corner == 3 ? left + radius : right - radius;
    const double y = corner < 2 ? top + radius : bottom - radius;
    for (int step = 0; step <= STEPS; ++step) {
      // Y grows downwards, so the first corner runs from pi (its left end) to 1.5 pi (its top),
      // and the path goes clockwise like the radii.
      const double angle = std::numbers::pi * (1 + (double(corner) + double(step) / STEPS) / 2);
      points.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
    }
  }
  return points;
}

// Keeps the alpha and darkens blue the most, cutting fractions off: 0xFF808080 becomes 0xFF6F6A63.
std::uint32_t shaded(std::uint32_t argb) {
  const auto channel = [&](int shift, double share) { return std::uint32_t((argb >> shift & 0xFF) * share) << shift; };
  return (argb & 0xFF000000) | channel(16, 0.87) | channel(8, 0.83) | channel(0, 0.78);
}

void drawBox(const Look& box, Pair size, platform::Bitmap& picture) {
  const auto shape = kv_Make<platform::Shape>();
  const double inset = box.lineWidth / 2.0;  // the line covers the edge of the fill
  if (box.lip > 0) {
    shape->path(rounded(box, size, inset), true);
    shape->fill(shaded(box.to));
  }
  // The face stops short of the bottom so that the lip shows below it. With a height of 60, a lip
  // of 4 and a line of 2 it ends at 54; the line covers 58 to 60, which leaves 4 pixels of lip in
  // view.
  shape->path(rounded(box, size, inset, box.lip > 0 ? box.lip + inset : 0), true);
  shape->fill(box.fill, box.to, 0, size[Y] - box.lip);
  if (box.lineWidth > 0) {
    shape->path(rounded(box, size, inset), true);
    shape->stroke(box.lineWidth, box.line);
  }
  picture.draw(*shape);
}

}  // namespace

Pair Look::firstCorner() const {
  // The larger of the two radii on that side, or the line if it is thicker, and at least 1.
  return {std::max({radii[0], radii[3], lineWidth, 1}), std::max({radii[0], radii[1], lineWidth, 1})};
}

Pair Look::lastCorner() const {
  return {std::max({radii[1], radii[2], lineWidth, 1}), std::max({radii[2], radii[3], lineWidth, 1}) + lip};
}

kv_Ref<platform::Bitmap> Look::picture(Pair wanted) const {
  const auto picture = kv_Make<platform::Bitmap>(wanted[X], wanted[Y], true, 0);
  if (!sketch) return drawBox(*this, wanted, *picture), picture;
  // One scale for both axes keeps the proportions, and the rest is split evenly: a 100 by 50
  // sketch in 200 by 200 is doubled and starts at 0,50.
  const double scale = std::min(double(wanted[X]) / (*size)[X], double(wanted[Y]) / (*size)[Y]);
  const Point origin{(wanted[X] - (*size)[X] * scale) / 2, (wanted[Y] - (*size)[Y] * scale) / 2};
  sketch->draw(*picture, origin, scale / Sketch::SCALE);
  return picture;
}

}  // namespace layouts
