/*
 * Makes the outlines of areas and ways from the points of the source, and lays them on a raster of
 * looks. A line is first cut into short steps, then pushed sideways by waves drawn from the seed,
 * so that equal input gives an equal outline. Terrain starts with the map's own look all over and
 * fills in the patches in their order, each over those before it; afterwards it is only read.
 */
#include "forge/maps/patches.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "forge/dice.h"

namespace {

constexpr double STRIDE = 10;  // between the points of an outline
constexpr double PI = std::numbers::pi;

// Of length 1, to the left of the line.
Point sideways(const Points& line, std::size_t i) {
  const Point before = line[i == 0 ? 0 : i - 1], after = line[std::min(i + 1, line.size() - 1)];
  const double angle = std::atan2(after.y - before.y, after.x - before.x);
  return {-std::sin(angle), std::cos(angle)};
}

// Beside the line at that distance, and off it by three waves that come out even at its ends.
Points beside(const Points& line, double distance, double wobble, Dice& dice) {
  const double steps = double(line.size() - 1);
  std::vector<double> offsets(line.size(), distance);
  for (const auto& [length, height] : {std::pair(310.0, 1.0), {130.0, 0.5}, {57.0, 0.25}}) {
    // Whole waves give the last point the offset of the first, which lets a closed curve meet
    // itself. A line of 100 steps is 1000 long: 1000 / 310 is 3.2, so it gets 4 of the longest
    // waves.
    const double waves = std::ceil(steps * STRIDE / length), phase = dice.between(0, 2 * PI);
    for (std::size_t i = 0; i < line.size(); ++i)
      offsets[i] += wobble * height * std::sin(phase + 2 * PI * waves * double(i) / steps);
  }
  Points points;
  for (std::size_t i = 0; i < line.size(); ++i) {
    const Point out = sideways(line, i);
    points.push_back({line[i].x + out.x * offsets[i], line[i].y + out.y * offsets[i]});
  }
  return points;
}

// Half a circle, clockwise.
void addRoundEnd(Points& outline, Point from, Point to) {
  const Point middle{(from.x + to.x) / 2, (from.y + to.y) / 2}, arm{from.x - middle.x, from.y - middle.y};
  for (int i = 1; i < 12; ++i) {
    const double c = std::cos(PI * i / 12), s = std::sin(PI * i / 12);
    outline.push_back({middle.x + arm.x * c + arm.y * s, middle.y - arm.x * s + arm.y * c});
  }
}

}  // namespace

MapPlan::Patch areaPatch(const Look& look, Points curve, std::uint32_t seed) {
  Dice dice(seed);
  curve.push_back(curve.front());
  Points outline = beside(evenlyAlong(curve, STRIDE), 0, look.wobble, dice);
  // This point was only there to close the curve for the waves; fill closes an outline by itself.
  outline.pop_back();
  return {&look, std::move(outline)};
}

MapPlan::Patch wayPatch(const Look& look, const Points& middle, double width, std::uint32_t seed) {
  Dice dice(seed);
  const Points line = evenlyAlong(middle, STRIDE);
  MapPlan::Patch way{
      &look, {}, beside(line, width / 2, look.wobble, dice), beside(line, -width / 2, look.wobble, dice)};
  // Up the left side, round the end and back down the right makes one loop. Without wobble the
  // ends stay straight.
  way.outline = way.left;
  if (look.wobble > 0) addRoundEnd(way.outline, way.left.back(), way.right.back());
  way.outline.insert(way.outline.end(), way.right.rbegin(), way.right.rend());
  if (look.wobble > 0) addRoundEnd(way.outline, way.right.front(), way.left.front());
  return way;
}

Terrain::Terrain(const MapPlan& plan)
    : m_columns(int(plan.size.width) / STEP),
      m_rows(int(plan.size.height) / STEP),
      m_looks(std::size_t(m_columns * m_rows), plan.look) {
  for (const MapPlan::Patch& patch : plan.patches) fill(patch);
}

const Look* Terrain::at(Point place) const {
  const auto index = [](double at, int count) { return int(std::clamp(at / STEP, 0.0, count - 1.0)); };
  return m_looks[std::size_t(index(place.y, m_rows) * m_columns + index(place.x, m_columns))];
}

void Terrain::fill(const MapPlan::Patch& patch) {
  // The first cell whose centre is at or beyond the place: 10 gives cell 2, with its centre at 10,
  // and 11 gives cell 3.
  const auto firstAfter = [](double at, int count) {
    return int(std::clamp(std::ceil(at / STEP - 0.5), 0.0, 1.0 * count));
  };
  std::vector<std::vector<int>> crossings{std::size_t(m_rows)};
  Point a = patch.outline.back();
  for (const Point& b : patch.outline) {
    // Rows run up to the higher end without including it. So a corner that two sides share counts
    // once, a level side has no rows and can't divide by zero, and each row gets an even number of
    // crossings to pair up.
    for (int row = firstAfter(std::min(a.y, b.y), m_rows); row < firstAfter(std::max(a.y, b.y), m_rows); ++row) {
      const double share = ((row + 0.5) * STEP - a.y) / (b.y - a.y);
      crossings[std::size_t(row)].push_back(firstAfter(std::lerp(a.x, b.x, share), m_columns));
    }
    a = b;
  }
  auto row = m_looks.begin();
  for (std::vector<int>& columns : crossings) {
    std::ranges::sort(columns);
    for (std::size_t i = 1; i < columns.size(); i += 2) std::fill(row + columns[i - 1], row + columns[i], patch.look);
    row += m_columns;
  }
}
