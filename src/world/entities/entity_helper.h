#pragma once

#include <optional>

#include "base/maths/facing.h"
#include "world/entities/entity.h"

class kv_CoreEntity;
class kv_EquipArgs;
class kv_Resource_MeshANI;
class kv_Resource_Model;
struct kv_ClassInfoType;
struct kv_ClassResourceInfoType;
struct kv_MapSpawnInfo;

// Questions about entities. Only the first three need a scene, so the servers can ask all others but IsColorPixel.
namespace qd_EntityHelper {

// --- In the running scene; null or false without one ---

kv_CoreEntity* PickingSimple(kv_Point screen);  // the front-most that is hit
kv_CoreEntity* SearchEntityWith(int entityType, int cid);
bool IsMainPlayer(std::uint32_t id);

// --- Directions and distances ---

// A kv_eDIR. Straight up and down, the one faces left and the other right.
inline std::uint32_t ConvDirDef_FromDir(const kv_Vector3D& dir) {
  return dir.x > 0 ? kv_eDIR::RIGHTDOWN : kv_eDIR::LEFTDOWN;
}
inline std::uint32_t ConvDirDef_FromTo(const kv_Vector3D& from, const kv_Vector3D& to) {
  return from.x <= to.x ? kv_eDIR::RIGHTDOWN : kv_eDIR::LEFTDOWN;
}

double Dist_WithEntity(const kv_IEntity& a, const kv_IEntity& b);    // on the ground
double DistSQ_WithEntity(const kv_IEntity& a, const kv_IEntity& b);  // with the height
// With the height too; one more than the distance will do.
bool IsInDistWithEntity(const kv_IEntity& a, const kv_IEntity& b, std::uint32_t distance);

// Whether the target is far enough away to dash at it.
bool IsDashForward(const kv_Vector3D& ownerPos, const kv_Vector3D& targetPos, double ownerRadius, double targetRadius,
                   double minRange);
// A random whole point on the host's side of the target, in the middle half of the range from its body, and turned by
// up to `angleRange` degrees. None for a range that ends before it begins.
std::optional<kv_Vector3D> Find_CanDashPoint(const kv_Vector3D& hostPos, int hostRadius, const kv_Vector3D& targetPos,
                                             int targetRadius, int angleRange, int minRange, int maxRange);

// --- By the tables ---

bool IsProp(const kv_IEntity& entity);
int FindAllyRelationType(const kv_IEntity& host, const kv_IEntity& target);  // an AllyRelationType
bool IsEnemy(const kv_IEntity& host, const kv_IEntity& target);
// Null unless the gender is Male or Female and the class has it.
const kv_ClassResourceInfoType* FindClassResourceInfo(const kv_ClassInfoType* classInfo, int gender);
// Sets its stats and alliance: the entry's, and its row's where there is no entry or that holds -1. False without a
// row.
bool Reset_MonsterSpawner(const kv_MapSpawnInfo* entry, kv_IEntity& spawner);

// --- Pixels ---

// Whether the present frame, in these clothes or in none, covers a point that is given from the foot. Small parts count
// up to twice their size.
bool IsColorPixel(kv_Point point, const kv_Resource_MeshANI& animation, const kv_Resource_Model& model,
                  const kv_EquipArgs* equip);

}  // namespace qd_EntityHelper
