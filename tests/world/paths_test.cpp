/*
 * Checks walking on a grid of cells 32 wide: straight walks, pushing a point out of blocked cells,
 * and routes found by the searcher. search() turns a route into text for hand-written cases, while
 * plainCosts() works out every cost independently, so that random grids can be compared with
 * lastCost(). The straight-walk helpers in turn confirm that the legs of a found route can be
 * walked.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <queue>
#include <random>

#include "support/stages/grids.h"
#include "world/paths/dijk_searcher.h"
#include "world/paths/world_helper.h"

// No window, engine or resource factory: as in the servers.

using namespace qd_WorldHelper;

namespace {

// In the order in which it is walked: "16,16>80,16 80,16>80,48".
std::string search(const kv_CollisionGrid& grid, kv_Vector3D from, kv_Vector3D to) {
  kv_DijkSearcher searcher;
  searcher.Create(grid);
  kv_DijkPath path;
  if (!searcher.DoSearch(from, to, path)) return "none";
  std::vector<std::string> legs;
  // The path holds its last leg first, so each leg is put in front of those already read.
  for (const kv_DijkPathEdge& leg : path)
    legs.insert(legs.begin(), fmt::format("{},{}>{},{}", leg.m_vSource.x, leg.m_vSource.y, leg.m_vDestination.x,
                                          leg.m_vDestination.y));
  return fmt::format("{}", fmt::join(legs, " "));
}

// What each cell costs from this one, by looking at all of them; 0 where there is no way.
std::vector<std::uint32_t> plainCosts(const kv_CollisionGrid& grid, int column, int row) {
  std::vector<std::uint32_t> costs(std::size_t(grid.columns() * grid.rows()));
  std::vector<bool> isDone(costs.size());
  // The queue yields its largest entry, so costs go in negated and the cheapest cell comes out
  // first.
  std::priority_queue<std::tuple<int, int, int>> open;
  for (open.push({0, column, row}); !open.empty();) {
    const auto [minusCost, x, y] = open.top();
    open.pop();
    const auto place = std::size_t(y * grid.columns() + x);
    // A cell may be queued several times; the first time it comes out is the cheapest, and later
    // ones are dropped.
    if (isDone[place]) continue;
    isDone[place] = true, costs[place] = std::uint32_t(-minusCost);
    // A diagonal step costs 46 against 32 and needs both cells beside it free. A straight step
    // tests its own cell as well, so nothing but diagonals could leave a blocked start. The grid's
    // edge holds because cell() must be nonzero outside it.
    for (const int dx : {-1, 0, 1})
      for (const int dy : {-1, 0, 1})
        if (!grid.cell(x + dx, y + dy) && !grid.cell(x + dx, y) && !grid.cell(x, y + dy))
          open.push({minusCost - (dx && dy ? 46 : 32), x + dx, y + dy});
  }
  return costs;
}

TEST(WalkTests, AStraightWalkIgnoresItsStartAndItsEnd) {
  const struct {
    std::string_view row;
    double from, to;
    bool canWalk;
    // Fits points 16 apart from the start: in "..#." the point 64 is blocked, leaving 48. From
    // 100.4 backward the last free one is 36.4, given as 36. If even the first is blocked, the
    // start comes back unrounded, as 20.5 does.
    double reached;
  } cases[] = {{"....", 0, 100, true, 100},     {"..#.", 0, 100, false, 48},     {"...#", 0, 100, true, 80},
               {"#...", 0, 30, true, 0},        {"#...", 20, 100, true, 100},    {".#..", 0, 32, true, 16},
               {"#...", 100.4, 10, true, 36},   {".#..", 20.5, 99, false, 20.5}, {"....", 0, 500, false, 112},
               {"....", 0, INFINITY, false, 0}, {"....", 0, 1e300, false, 0},    {"....", 0, NAN, false, 0}};
  for (const auto& [row, from, to, canWalk, reached] : cases) {
    const kv_CollisionGrid grid = gridOf({row});
    SCOPED_TRACE(fmt::format("{} from {} to {}", row, from, to));
    EXPECT_EQ(Can_WalkBetween(grid, {from, 0, -1e9}, {to, 0}), canWalk);
    EXPECT_EQ(Get_WalkablePositionBetween(grid, {from, 0, 7}, {to, 0}), (kv_Vector3D{reached, 0, 7}));
  }
}

TEST(WalkTests, PointsAreCutAndPushedOutFromTheLowestRowOn) {
  const kv_CollisionGrid grid = gridOf({".####",  //
                                        "###.#",  //
                                        "#####",  //
                                        "####."});
  // The first string is the highest row, so y = 127.9 falls into ".####". Cutting toward zero puts
  // -0.9 into column 0, while -1 is outside.
  EXPECT_TRUE(IsCan_MovePosition(grid, -0.9, 127.9));
  EXPECT_FALSE(IsCan_MovePosition(grid, -1, 100) || IsCan_MovePosition(grid, 40, 100) || IsIn_Boundary(grid, 160, 0));
  // The large number is 2 to the 32nd, which would pass as column 0 if its low 32 bits alone were
  // kept.
  EXPECT_FALSE(IsIn_Boundary(grid, NAN, 0) || IsIn_Boundary(grid, 4294967296.0, 0));

  // The radius is rounded up to whole cells, and the lowest row wins over the nearest cell: with
  // 33, two cells, (70, 70) goes to (134, 6) although (102, 70) is free. Without a free cell in
  // reach the point stays.
  const std::tuple<kv_Vector3D, double, kv_Vector3D> cases[] = {
      {{100, 70}, 64, {100, 70}}, {{70, 70, 3}, 1, {102, 70, 3}}, {{70, 70}, 33, {134, 6}},   {{5, 5}, 64, {5, 5}},
      {{70, 70}, 0, {70, 70}},    {{5, 5}, 1e18, {133, 5}},       {{-20, 100}, 32, {12, 100}}};
  for (const auto& [point, radius, free] : cases)
    EXPECT_EQ(Conv_OutOfCollision(grid, point, radius), free) << point.x << ',' << point.y << " within " << radius;
}

TEST(RoadFinder, AnswersInEveryCase) {
  const kv_CollisionGrid grid = gridOf({".....#.",  //
                                        "####.#.",  //
                                        ".....#."});
  // Three kinds of answer: legs between cell centres, a single leg that stays at the exact start
  // when the cell is the same, blocked or unreachable, and no path when an end lies outside the
  // grid.
  const std::tuple<kv_Vector3D, kv_Vector3D, std::string_view> cases[] = {
      {{1, 1}, {40, 5}, "16,16>48,16"},
      {{1, 1}, {150, 5}, "16,16>112,16 112,16>144,16"},  // the last leg stays by itself
      {{1, 1}, {1, 90}, "16,16>144,16 144,16>144,80 144,80>48,80 48,80>16,80"},
      {{1, 1}, {30, 30}, "1,1>1,1"},
      {{1, 1}, {40, 40}, "1,1>1,1"},
      {{40, 40}, {1, 1}, "40,40>40,40"},
      {{1, 1}, {200, 5}, "1,1>1,1"},
      {{-1, 1}, {40, 5}, "none"},
      {{1, 1}, {1, 96}, "none"},
      {{NAN, 1}, {40, 5}, "none"}};
  for (const auto& [from, to, legs] : cases) EXPECT_EQ(search(grid, from, to), legs);
  EXPECT_EQ(search(gridOf({"#.", ".#"}), {1, 1}, {40, 40}), "1,1>1,1");        // no corner is cut
  EXPECT_EQ(search(kv_CollisionGrid({40, 20}), {1, 1}, {39, 19}), "1,1>1,1");  // a map without a cell

  kv_DijkPath path;
  EXPECT_FALSE(kv_DijkSearcher().DoSearch({1, 1}, {40, 5}, path));
}

TEST(RoadFinder, CostsWhatAPlainSearchOfAllCellsCosts) {
  int found = 0, unreachable = 0;
  for (unsigned seed = 0; seed < 12; ++seed) {
    kv_CollisionGrid grid = randomGrid(23, 17, 0.1 + 0.03 * seed, seed);
    // The start must be free, or the plain search could not leave it by a straight step.
    grid.setCell(5, 9, kv_CollisionGrid::FREE);
    const auto costs = plainCosts(grid, 5, 9);
    kv_DijkSearcher searcher;
    searcher.Create(grid);
    for (std::size_t place = 0; place < costs.size(); ++place) {
      const kv_Vector3D start{5 * 32 + 16, 9 * 32 + 16},
          goal{double(place % 23 * 32 + 16), double(place / 23 * 32 + 16)};
      kv_DijkPath path;
      ASSERT_TRUE(searcher.DoSearch(start, goal, path));
      ASSERT_EQ(searcher.lastCost(), costs[place]) << "seed " << seed << ", cell " << place;
      // The start itself costs 0 and so counts as unreachable.
      ++(costs[place] ? found : unreachable);

      kv_Vector3D at = start;
      // Walks from the first leg on, which is the last stored; every leg must begin exactly where
      // the one before ended.
      for (auto leg = path.rbegin(); leg != path.rend(); at = leg++->m_vDestination)
        ASSERT_TRUE(leg->m_vSource == at && Can_WalkBetween(grid, at, leg->m_vDestination));
      ASSERT_EQ(at, costs[place] ? goal : start);
    }
  }
  // Guards against grids so open or so full that one of the two outcomes is hardly tested.
  EXPECT_GT(found, 1000);
  EXPECT_GT(unreachable, 1000);
}

}  // namespace
