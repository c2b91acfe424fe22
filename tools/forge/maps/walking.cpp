/*
 * Makes the collision grid of a map from its terrain, blocks and props, and tests whether the map
 * can be walked. Any one of these can block a cell and nothing opens it again, so their order
 * doesn't matter. The test then searches that grid for a path from the first destination to each
 * thing that must be within reach, and throws at the first that fails.
 */
#include "forge/maps/walking.h"

#include <algorithm>
#include <cmath>

#include "forge/source_file.h"
#include "world/paths/dijk_searcher.h"

namespace {

constexpr int CELL = kv_CollisionGrid::CELL;

// The cells whose centres lie in the box; a thin one takes at least one line of them.
void block(kv_CollisionGrid& grid, const kv_Rectangle& box) {
  // Gives the first cell and the one past the last, cut to the grid. Measured in cells, a box from
  // 1 to 3 has its middle at 1.5 and a half of 1, so it takes 1 and 2; one from 2.8 to 3 is
  // widened to a whole cell and takes 2.
  const auto cells = [](double from, double length, int count) {
    const double middle = (from + length / 2) / CELL - 0.5, half = std::max(length / CELL, 1.0) / 2;
    const auto cut = [&](double at) { return int(std::clamp(std::ceil(at), 0.0, double(count))); };
    return std::pair(cut(middle - half), cut(middle + half));
  };
  const auto [left, right] = cells(box.x, box.width, grid.columns());
  const auto [bottom, top] = cells(box.y, box.height, grid.rows());
  for (int row = bottom; row < top; ++row)
    for (int column = left; column < right; ++column) grid.setCell(column, row, kv_CollisionGrid::BLOCKED);
}

bool isWalkedTo(int type) {
  return type == EntityType::DESTINATION || type == EntityType::PORTAL || type == EntityType::SPAWN ||
         type == EntityType::NPC;
}

bool isReached(kv_DijkSearcher& searcher, Point from, Point to) {
  // A search counts only if it costs more than 0, so a place in the start's own cell is settled
  // before it.
  if (int(from.x) / CELL == int(to.x) / CELL && int(from.y) / CELL == int(to.y) / CELL) return true;
  kv_DijkPath path;
  return searcher.DoSearch({from.x, from.y}, {to.x, to.y}, path) && searcher.lastCost() > 0;
}

}  // namespace

kv_CollisionGrid gridOf(const MapPlan& plan, const Terrain& terrain) {
  kv_CollisionGrid grid(plan.size);
  for (int row = 0; row < grid.rows(); ++row)
    for (int column = 0; column < grid.columns(); ++column) {
      const Point centre{(column + 0.5) * CELL, (row + 0.5) * CELL};
      if (!qd_RectangleHelper::Index(plan.inside(), centre.x, centre.y) ||
          !terrain.allOver(around(centre, 12, 12), [](const Look* look) { return !look->blocks; }))
        grid.setCell(column, row, kv_CollisionGrid::BLOCKED);
    }
  for (const kv_Rectangle& box : plan.blocks) block(grid, box);
  for (const MapPlan::Thing& thing : plan.things)
    if (thing.prop && !thing.prop->foot.isEmpty()) block(grid, thing.foot());
  return grid;
}

void checkWalking(const MapPlan& plan, const kv_CollisionGrid& grid) {
  const auto isDestination = [](auto& thing) { return thing.entry->m_eEntityType == EntityType::DESTINATION; };
  const auto start = std::ranges::find_if(plan.things, isDestination);
  if (start == plan.things.end()) throw std::runtime_error("a map needs a destination");
  // The order of the things decides which destination is number 0. It goes through the loop below
  // as well, where it shares its own cell, so it too is held against the portals.
  if (grid.Check(start->at().x, start->at().y)) throw SourceFile::Error(start->place, "destination 0 is blocked");
  kv_DijkSearcher searcher;
  searcher.Create(grid);
  for (const MapPlan::Thing& thing : plan.things) {
    if (!isWalkedTo(thing.entry->m_eEntityType)) continue;
    const Point at = thing.at();
    if (grid.Check(at.x, at.y) || !isReached(searcher, start->at(), at))
      throw SourceFile::Error(thing.place, "it cannot be reached from destination 0");
    if (!isDestination(thing)) continue;
    const kv_Rectangle arrival = around(at, thing.entry->m_nRadius, thing.entry->m_nRadius);
    for (const MapPlan::Thing& portal : plan.things)
      if (!portal.portalBox.isEmpty() && qd_RectangleHelper::IsInRectPart(arrival, portal.portalBox))
        throw SourceFile::Error(thing.place, "it lies in the box of the portal of " + portal.place);
  }
}
