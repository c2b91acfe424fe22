#pragma once

#include <cstdint>
#include <vector>

#include "base/maths/geometry.h"

class kv_ICoreActor;
class kv_IEntityFactory;
struct CNotifySkillAffectTarget;
struct kv_SkillInfoType;

namespace qd_SkillHelper {

// Replaces the list with whom the skill takes in, none of them hit yet. The target need not be there any more.
bool GatherAffectTarget_B(kv_IEntityFactory& registry, const kv_ICoreActor& caster, const kv_Vector3D& casterPos,
                          const kv_SkillInfoType& skill, std::uint32_t targetId, const kv_Vector3D& targetPos,
                          std::vector<CNotifySkillAffectTarget>& out);

}  // namespace qd_SkillHelper

// Each appends the living, targetable actors that the SkillAffectFilterType admits and whose collision circle touches
// the shape, in the registry's order. Beam and cone point to the target position, or to the right when they start
// there.
namespace qd_SkillGatherHelper {

using Ids = std::vector<std::uint32_t>;

void GatherAffect_Entire(kv_IEntityFactory& registry, const kv_ICoreActor& caster, int filter, Ids& ids);
void GatherAffect_Circle(kv_IEntityFactory& registry, const kv_ICoreActor& caster, const kv_Vector3D& centre,
                         int filter, double radius, Ids& ids);
// The height is its whole width, the angle its whole opening in degrees.
void GatherAffect_Beam(kv_IEntityFactory& registry, const kv_ICoreActor& caster, const kv_Vector3D& from,
                       const kv_Vector3D& targetPos, int filter, double length, double height, Ids& ids);
void GatherAffect_Cone(kv_IEntityFactory& registry, const kv_ICoreActor& caster, const kv_Vector3D& from,
                       const kv_Vector3D& targetPos, int filter, double length, double angle, Ids& ids);

bool admits(int filter, const kv_ICoreActor& caster, const kv_ICoreActor& actor);  // the filter alone: also the dead

}  // namespace qd_SkillGatherHelper
