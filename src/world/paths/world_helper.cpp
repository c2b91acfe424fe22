/*
 * Answers questions about walking by looking up points in the caller's grid, and reads the size of
 * a map from its file. The two line walks share stepBetween and isStepFree: they go on in steps of
 * 16 pixels until they are near the goal or meet a blocked cell. Nothing is kept between calls.
 */
#include "world/paths/world_helper.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/debugger.h"
#include "base/maths/numbers.h"
#include "data/tables/world/zone_tables.h"
#include "files/pack_factory.h"

using qd_Vector3DHelper::DistSQ2D;

namespace {

constexpr double STEP = 16, NEAR_SQUARED = 32 * 32, CELL = kv_CollisionGrid::CELL;

// On the ground: a difference in height would shorten the steps, down to none at all.
kv_Vector3D stepBetween(const kv_Vector3D& from, const kv_Vector3D& to) {
  // From 0, 0 to 30, 40 the length is 50 and the step 9.6, 12.8. For equal points the division
  // gives no number, but both callers test the distance before they use the step.
  const double length = qd_Vector3DHelper::Dist2D(from, to);
  return {(to.x - from.x) / length * STEP, (to.y - from.y) / length * STEP};
}

bool isBlocked(const kv_CollisionGrid& grid, const kv_Vector3D& point) { return grid.Check(point.x, point.y) != 0; }

// Towards a goal too far for its distance to be a number, a step has no length; it would be taken for ever.
bool isStepFree(const kv_CollisionGrid& grid, const kv_Vector3D& at, const kv_Vector3D& next) {
  return (next.x != at.x || next.y != at.y) && !isBlocked(grid, next);
}

// The offsets in cells, up to `reach` either way, that can lead from a coordinate onto a side of this length.
std::pair<int, int> offsetsWithin(double coordinate, double side, double reach) {
  // A point 2.5 cells in on a side of 10 cells, with a reach of 5, gets -3 to 5. At 12.5 cells
  // with a reach of 1 it gets -1 to -2, an empty range, so the caller's loop does not run.
  return {kv_ToInt(std::max(-reach, std::floor(-coordinate / CELL))),
          kv_ToInt(std::min(reach, std::ceil((side - coordinate) / CELL)))};
}

}  // namespace

namespace qd_WorldHelper {

bool Can_WalkBetween(const kv_CollisionGrid& grid, const kv_Vector3D& from, const kv_Vector3D& to) {
  const kv_Vector3D step = stepBetween(from, to);
  // On a level line of 100 pixels it looks at 16, 32, 48, 64 and 80, where 20 are left. Written
  // with a negation, so that a distance that is not a number does not count as near.
  for (kv_Vector3D at = from; !(DistSQ2D(at, to) <= NEAR_SQUARED);) {
    const kv_Vector3D next = at + step;
    if (!isStepFree(grid, at, next)) return false;
    at = next;
  }
  return true;
}

kv_Vector3D Get_WalkablePositionBetween(const kv_CollisionGrid& grid, const kv_Vector3D& from, const kv_Vector3D& to) {
  const kv_Vector3D step = stepBetween(from, to);
  kv_Vector3D reached = from;
  for (kv_Vector3D at = from; DistSQ2D(at, to) >= NEAR_SQUARED;) {
    const kv_Vector3D next = at + step;
    if (!isStepFree(grid, at, next)) return reached;
    at = next;
    // Trimmed into a separate variable: the walk itself goes on from the exact point, so rounding
    // does not add up.
    reached = qd_Vector3DHelper::TrimINT(at, from);
  }
  // The loop stops short of the goal, so the goal's own cell is checked here.
  return isBlocked(grid, to) ? reached : qd_Vector3DHelper::TrimINT(to, from);
}

bool IsIn_Collision(const kv_CollisionGrid& grid, double x, double y) {
  return grid.Check(std::trunc(x), std::trunc(y)) != 0;
}

bool IsIn_Boundary(const kv_CollisionGrid& grid, double x, double y) {
  // Cutting makes -0.5 count as 0, which is inside, while -1 is outside. kv_DijkGraph::FindIndex
  // cuts the same way.
  return std::trunc(x) >= 0 && x < grid.Width() && std::trunc(y) >= 0 && y < grid.Height();
}

bool IsCan_MovePosition(const kv_CollisionGrid& grid, double x, double y) {
  return !IsIn_Collision(grid, x, y) && IsIn_Boundary(grid, x, y);
}

kv_Vector3D Conv_OutOfCollision(const kv_CollisionGrid& grid, const kv_Vector3D& point, double radius) {
  constexpr double FARTHEST = kv_MapSize::LARGEST_SIDE;
  // Written with a negation, so that a radius or coordinate that is not a number also leaves the
  // point as it is, before any offset is computed.
  if (!isBlocked(grid, point) || !(radius > 0 && std::abs(point.x) < 2 * FARTHEST && std::abs(point.y) < 2 * FARTHEST))
    return point;
  const double reach = std::ceil(radius / CELL);
  const auto [left, right] = offsetsWithin(point.x, grid.Width(), reach);
  const auto [bottom, top] = offsetsWithin(point.y, grid.Height(), reach);
  // Row by row from the lowest, and from left to right in each. The order decides which free cell
  // wins, so changing it changes the result.
  for (int dy = bottom; dy <= top; ++dy)
    for (int dx = left; dx <= right; ++dx)
      if (const kv_Vector3D other = point + kv_Vector3D{dx * CELL, dy * CELL}; !isBlocked(grid, other)) return other;
  return point;
}

std::optional<kv_MapSize> LoadMapSize(int sectorIndex, const kv_ZoneExInfoType& zone) {
  // A wrong index gives an empty result without a report, unlike a file that cannot be read.
  if (sectorIndex < 0 || sectorIndex >= int(zone.m_vecZoneSector.size())) return std::nullopt;
  const std::string& path = zone.m_vecZoneSector[std::size_t(sectorIndex)].m_Resource;
  const auto size = kv_MapSize::of(kv_PackFactory::INST().OpenFile(path));
  if (!size)
    kv_Debugger::FatalAssert(
        false, fmt::format("failed to deserialize resource {}[ {},{} ]", path, int(zone.m_cidKey), sectorIndex));
  return size;
}

}  // namespace qd_WorldHelper
