/*
 * Makes collision grids for tests, either from a drawn picture or at random from a seed.
 */
#pragma once

#include <random>
#include <string_view>
#include <vector>

#include "world/maps/collision_grid.h"

// A grid as one sees it on the screen, its top row first: "#" is blocked.
inline kv_CollisionGrid gridOf(const std::vector<std::string_view>& picture) {
  const int columns = int(picture[0].size()), rows = int(picture.size());
  kv_CollisionGrid grid(
      {std::uint32_t(columns * kv_CollisionGrid::CELL), std::uint32_t(rows * kv_CollisionGrid::CELL)});
  // Row 0 of the grid is the bottom one, so with three lines it is read from picture[2]. Lines
  // must be at least as long as the first.
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column)
      grid.setCell(column, row, picture[std::size_t(rows - 1 - row)][std::size_t(column)] == '#');
  return grid;
}

inline kv_CollisionGrid randomGrid(int columns, int rows, double blockedShare, unsigned seed) {
  kv_CollisionGrid grid(
      {std::uint32_t(columns * kv_CollisionGrid::CELL), std::uint32_t(rows * kv_CollisionGrid::CELL)});
  // The same seed gives the same grid. The generator yields 32 bits, so a share of 0.25 blocks a
  // cell for values below 2^30.
  std::mt19937 random(seed);
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) grid.setCell(column, row, random() < blockedShare * 0x1p32);
  return grid;
}
