#pragma once

#include "world/paths/dijk_path.h"

class kv_DijkSearcher;
class vs_World;

// Questions about the map of the current sector: see qd_WorldHelper. Asking without a mission is an error.
namespace qdvs_Helper {

inline constexpr int MONSTER_POPULATION_LIMIT = 100;

vs_World& GetMap();
kv_DijkSearcher& GetRoadFinder();

bool IsCan_MovePosition(double x, double y);
inline bool isFree(const kv_Vector3D& place) { return IsCan_MovePosition(place.x, place.y); }
bool Can_WalkBetween(const kv_Vector3D& from, const kv_Vector3D& to);
kv_Vector3D Get_WalkablePositionBetween(const kv_Vector3D& from, const kv_Vector3D& to);
// Replaces the path: by none where the straight line is free, else by the way round. False where there is no way.
bool findPath(const kv_Vector3D& from, const kv_Vector3D& to, kv_DijkPath& path);

bool IsLimitMonsterPopulation(int increase);  // so many more would be too many; corpses count

}  // namespace qdvs_Helper
