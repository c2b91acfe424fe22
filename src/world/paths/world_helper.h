#pragma once

#include "base/maths/geometry.h"
#include "world/maps/collision_grid.h"

struct kv_ZoneExInfoType;

// Questions about walking, answered on the grid that they are given: that of a world (kv_IMap::Grid) or a server's own.
namespace qd_WorldHelper {

// Looks at every 16th pixel of the straight line, but neither at its start nor at its last 32 pixels.
bool Can_WalkBetween(const kv_CollisionGrid& grid, const kv_Vector3D& from, const kv_Vector3D& to);
// How far that line gets before a blocked cell, in whole pixels; `from` itself if it gets nowhere.
kv_Vector3D Get_WalkablePositionBetween(const kv_CollisionGrid& grid, const kv_Vector3D& from, const kv_Vector3D& to);

// These cut the coordinates to whole numbers first.
bool IsIn_Collision(const kv_CollisionGrid& grid, double x, double y);
bool IsIn_Boundary(const kv_CollisionGrid& grid, double x, double y);
bool IsCan_MovePosition(const kv_CollisionGrid& grid, double x, double y);

// The point itself if it is free or nothing around it is. Else the first free one of those whole cells away from it,
// within the radius on each axis and from the lowest row on: not the nearest.
kv_Vector3D Conv_OutOfCollision(const kv_CollisionGrid& grid, const kv_Vector3D& point, double radius);

// The size of a sector's map, without loading it. A file that cannot be read is reported.
std::optional<kv_MapSize> LoadMapSize(int sectorIndex, const kv_ZoneExInfoType& zone);

}  // namespace qd_WorldHelper
