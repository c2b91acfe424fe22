/*
 * Answers questions about walking and paths on the current sector's map, and counts monsters
 * against their limit. The map is looked up anew at each call, so the answers follow the party
 * into the next sector.
 */
#include "vserver/mission/map_helper.h"

#include "vserver/entities/entity_factory.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/virtual_server.h"
#include "world/paths/world_helper.h"

namespace qdvs_Helper {

vs_World& GetMap() {
  const vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage();
  if (!stage || !stage->CurrentSector()) throw std::logic_error("the server has no map");
  return stage->CurrentSector()->GetMap();
}

kv_DijkSearcher& GetRoadFinder() { return GetMap().RoadFinder(); }

bool IsCan_MovePosition(double x, double y) { return qd_WorldHelper::IsCan_MovePosition(GetMap().Grid(), x, y); }

bool Can_WalkBetween(const kv_Vector3D& from, const kv_Vector3D& to) {
  return qd_WorldHelper::Can_WalkBetween(GetMap().Grid(), from, to);
}

kv_Vector3D Get_WalkablePositionBetween(const kv_Vector3D& from, const kv_Vector3D& to) {
  return qd_WorldHelper::Get_WalkablePositionBetween(GetMap().Grid(), from, to);
}

bool findPath(const kv_Vector3D& from, const kv_Vector3D& to, kv_DijkPath& path) {
  path.clear();
  if (Can_WalkBetween(from, to)) return true;
  kv_DijkSearcher& roadFinder = GetRoadFinder();
  // A search that succeeds at no cost counts as no way, too.
  if (roadFinder.DoSearch(from, to, path) && roadFinder.lastCost() > 0) return true;
  path.clear();  // the one leg that leads nowhere
  return false;
}

bool IsLimitMonsterPopulation(int increase) {
  // Starts with the newcomers: 98 monsters and an increase of 2 make 100, which is still allowed,
  // while an increase of 3 makes 101 and is too many.
  std::int64_t monsters = increase;
  if (const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory())
    entities->forEach([&](const vs_CoreEntity& entity) { monsters += entity.EType() == EntityType::MONSTER; });
  return monsters > MONSTER_POPULATION_LIMIT;
}

}  // namespace qdvs_Helper
