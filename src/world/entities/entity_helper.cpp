/*
 * Works out distances, dash points, alliances and spawner settings from the entity interface and
 * the data tables, without a scene. The functions keep no state of their own, and only
 * Reset_MonsterSpawner changes the entity it is given.
 */
#include "world/entities/entity_helper.h"

#include "base/maths/math_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "world/entities/stats.h"
#include "world/maps/map_entity_info.h"

namespace qd_EntityHelper {

double Dist_WithEntity(const kv_IEntity& a, const kv_IEntity& b) {
  return qd_Vector3DHelper::Dist2D(a.CurPos(), b.CurPos());
}

// Not the square of Dist_WithEntity when the heights differ: for an offset of 3, 4 and 12 that
// gives 5, this 169.
double DistSQ_WithEntity(const kv_IEntity& a, const kv_IEntity& b) {
  return qd_Vector3DHelper::DistSQ(a.CurPos(), b.CurPos());
}

bool IsInDistWithEntity(const kv_IEntity& a, const kv_IEntity& b, std::uint32_t distance) {
  // For a distance of 100, 101 still passes and 101.5 does not.
  return qd_Vector3DHelper::Dist(a.CurPos(), b.CurPos()) - distance <= 1;
}

bool IsDashForward(const kv_Vector3D& ownerPos, const kv_Vector3D& targetPos, double ownerRadius, double targetRadius,
                   double minRange) {
  const double nearest = minRange + ownerRadius + targetRadius;
  // Exactly the nearest distance is enough: a minimum of 50 with radii of 20 and 30 allows a dash
  // from 100, but not from 99.
  return !(qd_Vector3DHelper::DistSQ2D(ownerPos, targetPos) < nearest * nearest);
}

std::optional<kv_Vector3D> Find_CanDashPoint(const kv_Vector3D& hostPos, int, const kv_Vector3D& targetPos,
                                             int targetRadius, int angleRange, int minRange, int maxRange) {
  using namespace qd_Vector3DHelper;
  if (minRange > maxRange) return std::nullopt;
  const auto wholeWithin = [](double reach) { return std::trunc(qd_MathHelper::RandomRangeNumber(-reach, reach)); };
  const double span = double(maxRange) - minRange;
  // For a range of 100 to 300 and a target radius of 20 this is 220, give or take 50: 170 to 270
  // from the centre, or 150 to 250 from the body.
  const double distance = std::trunc(span / 2 + minRange + targetRadius) + wholeWithin(span / 4);
  // Two equal positions give no direction to normalize, so a fixed axis stands in.
  const kv_Vector3D away = (hostPos == targetPos ? INV_X_AXIS : (hostPos - targetPos).normalized()) * distance;
  const kv_Vector3D point = targetPos + RotateXY_FromZ(qd_MathHelper::ConvDeg2Rad(wholeWithin(angleRange)), away, away);
  return TrimINT(point, point);
}

bool IsProp(const kv_IEntity& entity) { return entity.EType() == EntityType::PROP; }

// The pair is looked up as host, then target, so swapping them asks for another entry. A pair
// without an entry has no relation and is thus no enemy.
int FindAllyRelationType(const kv_IEntity& host, const kv_IEntity& target) {
  const kv_TargetingInfoType* relation = kv_AllianceTable::INST().Find(host.Alliance(), target.Alliance());
  return relation ? relation->m_eRelationType : AllyRelationType::None;
}

bool IsEnemy(const kv_IEntity& host, const kv_IEntity& target) {
  return FindAllyRelationType(host, target) == AllyRelationType::Hostile;
}

const kv_ClassResourceInfoType* FindClassResourceInfo(const kv_ClassInfoType* classInfo, int gender) {
  if (!classInfo || (gender != GenderType::Male && gender != GenderType::Female)) return nullptr;
  for (const kv_ClassResourceInfoType& resource : classInfo->m_vecClass_ResourceInfo)
    if (resource.m_eResourceGender == gender) return &resource;
  return nullptr;
}

bool Reset_MonsterSpawner(const kv_MapSpawnInfo* entry, kv_IEntity& spawner) {
  const kv_MonsterSpawnInfoType* row = kv_DataFactory::MonsterSpawn().Get(spawner.CID());
  // Leaves before anything is written, so a spawner without a row keeps its former values.
  if (!row) return false;
  const kv_MapSpawnInfo unset;
  const kv_MapSpawnInfo& own = entry ? *entry : unset;
  kv_Parameter& stats = spawner.Stats();
  // Only -1 falls back to the row: an entry of 0 stays 0 even if the row says 5000.
  const auto set = [&](int slot, int ofEntry, int ofRow) { stats.Set(slot, ofEntry != -1 ? ofEntry : ofRow); };
  // The row has no part in this one, so the entry's value goes in as it is, even -1.
  stats.Set(kv_EStatsSpawner::RALLY_POINT, own.m_iRallyPoint);
  set(kv_EStatsSpawner::SPAWN_CYCLE_MS, own.m_nSpawn_CycleMs, row->m_nSpawn_CycleMs);
  set(kv_EStatsSpawner::SPAWN_LIMIT_POPULATION, own.m_nSpawn_LimitPopulation, row->m_nSpawn_LimitPopulation);
  set(kv_EStatsSpawner::SPAWN_GEN_RATE, own.m_nSpawn_Generate_Rate, row->m_nSpawn_Generate_Rate);
  set(kv_EStatsSpawner::SPAWN_GEN_LV, own.m_nSpawn_Generate_Lv, row->m_nSpawn_Generate_Lv);
  const int alliance = own.m_eSpawn_Generate_Alliance;
  // Here None falls back to the row as well.
  spawner.setAlliance(alliance == -1 || alliance == AllianceType::None ? int(row->m_eSpawn_Generate_Alliance)
                                                                       : alliance);
  return true;
}

}  // namespace qd_EntityHelper
