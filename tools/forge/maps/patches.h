#pragma once

#include "forge/maps/map_plan.h"

// The outlines of areas and ways, which wobble as their look says.
MapPlan::Patch areaPatch(const Look& look, Points curve, std::uint32_t seed);
MapPlan::Patch wayPatch(const Look& look, const Points& middle, double width, std::uint32_t seed);

// Which look lies on top at each place of a map, to within a few pixels. Beyond the borders it goes on as it ends.
class Terrain {
 public:
  explicit Terrain(const MapPlan& plan);

  const Look* at(Point place) const;

  // Whether the test holds for the looks at the corners of the box, at the middles of its sides and at its centre.
  bool allOver(const kv_Rectangle& box, auto test) const {
    for (int i = 0; i < 9; ++i)
      if (!test(at({box.x + box.width * (i % 3) / 2, box.y + box.height * (i / 3) / 2}))) return false;
    return true;
  }

 private:
  static constexpr int STEP = 4;
  void fill(const MapPlan::Patch& patch);

  const int m_columns, m_rows;
  std::vector<const Look*> m_looks;
};

inline kv_Rectangle around(Point middle, double reachX, double reachY) {
  return {middle.x - reachX, middle.y - reachY, 2 * reachX, 2 * reachY};
}
