/*
 * Reads points from XML attributes and makes lines of them. cornersOf() does the parsing for both
 * pointsOf(), which drops the corner marks, and curveThrough(), which uses them to shape a cubic
 * curve. evenlyAlong() then works on any such line and spaces points by length, as those of a
 * curve lie closer together where it is short.
 */
#include "forge/pictures/curves.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>

#include "base/maths/numbers.h"

namespace {

struct Corner {
  Point at;
  bool isSharp;
};

std::vector<Corner> cornersOf(pugi::xml_node element, const char* name) {
  std::vector<Corner> corners;
  std::istringstream words(element.attribute(name).value());
  for (std::string word; words >> word;) {
    // The mark must go before the numbers are read: "-7,-12!" becomes "-7,-12" and sharp.
    const bool isSharp = word.ends_with('!');
    if (isSharp) word.pop_back();
    std::array<double, 2> at;
    kv_TextNumbers(word, at);
    // One test serves both numbers, since a sum with an infinity or a NaN in it is never finite.
    if (!std::isfinite(at[0] + at[1])) throw std::runtime_error("no point: " + word);
    corners.push_back({{at[0], at[1]}, isSharp});
  }
  return corners;
}

}  // namespace

void readNumbers(const pugi::xml_node& element, const char* name, std::span<double> numbers) {
  kv_TextNumbers(element.attribute(name).value(), numbers);
  if (!element.attribute(name) || !std::ranges::all_of(numbers, [](double value) { return std::isfinite(value); }))
    throw std::runtime_error(fmt::format("<{}> needs {} numbers: {}", element.name(), numbers.size(), name));
}

Points pointsOf(const pugi::xml_node& element, const char* name) {
  Points points;
  for (const Corner& corner : cornersOf(element, name)) points.push_back(corner.at);
  return points;
}

Points curveThrough(const pugi::xml_node& element, bool isClosed) {
  const std::vector<Corner> corners = cornersOf(element, "points");
  const int count = int(corners.size()), last = isClosed ? count : count - 1;
  if (count < 2) throw std::runtime_error(fmt::format("<{}> needs more points", element.name()));
  // Neighbours beyond the ends are asked for, from -1 to count + 1. A closed curve goes round, so
  // -1 is the last corner; an open one repeats its end.
  const auto corner = [&](int i) {
    return corners[std::size_t(isClosed ? (i + count) % count : std::clamp(i, 0, count - 1))];
  };
  // Half the way from the corner before to the one after, so both pieces that meet here share a
  // direction. At a sharp corner the slope is zero and they may meet at an angle.
  const auto slope = [&](int i) {
    const Point before = corner(i - 1).at, after = corner(i + 1).at;
    return corner(i).isSharp ? Point{0, 0} : Point{(after.x - before.x) / 2, (after.y - before.y) / 2};
  };
  Points points;
  for (int i = 0; i < last; ++i) {
    const Point a = corner(i).at, b = corner(i + 1).at, out = slope(i), in = slope(i + 1);
    // Step 12 would be the first point of the next piece, so it is left out. Three corners give 36
    // points if closed, and 2 * 12 + 1 = 25 if open, where the end is added below.
    for (int step = 0; step < 12; ++step) {
      const double t = step / 12.0, t2 = t * t, t3 = t2 * t;
      const double h0 = 2 * t3 - 3 * t2 + 1, h1 = t3 - 2 * t2 + t, h2 = 3 * t2 - 2 * t3, h3 = t3 - t2;
      points.push_back({h0 * a.x + h1 * out.x + h2 * b.x + h3 * in.x, h0 * a.y + h1 * out.y + h2 * b.y + h3 * in.y});
    }
  }
  if (!isClosed) points.push_back(corners.back().at);
  return points;
}

Points evenlyAlong(const Points& line, double step) {
  std::vector<double> way{0};
  for (std::size_t i = 1; i < line.size(); ++i)
    way.push_back(way.back() + std::hypot(line[i].x - line[i - 1].x, line[i].y - line[i - 1].y));
  if (way.back() <= 0) throw std::runtime_error("its points lie in one place");
  // Rounded up so that no gap exceeds the step: a length of 10 with step 4 gives 3 gaps of 3.33
  // and 4 points.
  const int steps = int(std::ceil(way.back() / step));
  Points points;
  std::size_t next = 1;
  for (int i = 0; i < steps; ++i) {
    const double gone = way.back() * i / steps;
    while (way[next] <= gone) ++next;
    // The loop above leaves way[next - 1] <= gone < way[next], so the divisor is positive even
    // when points of the line coincide. As gone stays below the whole length, next stays in range.
    const double share = (gone - way[next - 1]) / (way[next] - way[next - 1]);
    const Point a = line[next - 1], b = line[next];
    points.push_back({std::lerp(a.x, b.x, share), std::lerp(a.y, b.y, share)});
  }
  points.push_back(line.back());
  return points;
}

Points moved(Points points, Point by) {
  for (Point& point : points) point = {point.x + by.x, point.y + by.y};
  return points;
}
