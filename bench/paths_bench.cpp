/*
 * Times kv_DijkSearcher on two kinds of search over a random grid: between free cells, and towards
 * a goal that cannot be reached. Each benchmark prepares a grid and a flat list of points, where a
 * start is followed by its goal, and hands both to searchInTurn. That makes one searcher for the
 * grid and runs one search in each measured call.
 */
#include "measure.h"
#include "support/stages/grids.h"
#include "world/paths/dijk_searcher.h"

// The road finder on 128 by 128 cells, a fifth of them blocked.

namespace {

constexpr int SIDE = 128;

// Cells are 32 units wide, so column 3 covers 96 to 128 and has its centre at 3 * 32 + 16 = 112.
kv_Vector3D centreOf(int column, int row) { return {column * 32.0 + 16, row * 32.0 + 16}; }

void searchInTurn(benchmark::State& state, const kv_CollisionGrid& grid, const std::vector<kv_Vector3D>& points) {
  kv_DijkSearcher searcher;
  searcher.Create(grid);
  kv_DijkPath path;
  std::size_t next = 0;
  measure(state, [&] {
    path.clear();
    searcher.DoSearch(points[next], points[next + 1], path);
    // The list must hold an even number of points and at least two. With 200 of them next runs 0,
    // 2, up to 198 and then 0 again; with two it stays at 0.
    next = (next + 2) % points.size();
  });
}

// Goal: under 0.5 ms.
void SearchBetweenRandomPoints(benchmark::State& state) {
  const kv_CollisionGrid grid = randomGrid(SIDE, SIDE, 0.2, 1);
  std::mt19937 random(2);
  std::vector<kv_Vector3D> points;
  // Blocked cells are drawn again, so that no search starts or ends in one. The fixed seeds give
  // the same 100 pairs in every run.
  while (points.size() < 200)
    if (const int column = int(random() % SIDE), row = int(random() % SIDE); !grid.cell(column, row))
      points.push_back(centreOf(column, row));
  searchInTurn(state, grid, points);
}
BENCHMARK(SearchBetweenRandomPoints)->Unit(benchmark::kMillisecond);

// Goal: under 5 ms.
void SearchForAGoalThatIsWalledIn(benchmark::State& state) {
  kv_CollisionGrid grid = randomGrid(SIDE, SIDE, 0.2, 1);
  for (int row = -2; row <= 2; ++row)
    for (int column = -2; column <= 2; ++column) {
      grid.setCell(10 + column, 10 + row, kv_CollisionGrid::FREE);
      // Around (100, 100) the outer ring of 5 by 5 cells is blocked and the 3 by 3 inside is free:
      // the goal itself is a free cell, but no way leads to it. The line above frees the start's
      // surroundings, as the random grid may have blocked them.
      grid.setCell(100 + column, 100 + row, std::abs(column) == 2 || std::abs(row) == 2);
    }
  searchInTurn(state, grid, {centreOf(10, 10), centreOf(100, 100)});
}
BENCHMARK(SearchForAGoalThatIsWalledIn)->Unit(benchmark::kMillisecond);

}  // namespace
