#pragma once

#include <optional>

#include "base/maths/geometry.h"

class kv_ICoreActor;

// Who can reach whom. Ranges are bands of the gap: the shortest distance between the rectangles of two actors'
// territories, 0 when they touch. Both ends belong to a band.
namespace qd_StateHelper {

bool IsIn_VisualRange(const kv_ICoreActor& caster, const kv_ICoreActor& target, const kv_Vector3D& casterPos,
                      const kv_Vector3D& targetPos, double min, double max);
// The radius is added to the maximum.
bool IsIn_LogicalRange(const kv_ICoreActor& caster, const kv_ICoreActor& target, const kv_Vector3D& casterPos,
                       const kv_Vector3D& targetPos, double radius, double min, double max);

int CheckAttackable(const kv_ICoreActor& attacker, const kv_ICoreActor& target);  // a kv_BattleRefusal

// Where to go for an attack or a skill: a whole point on the actor's side of the target from which the range test
// passes, also when the target has moved a little. None when the band holds no such point, or the skill has no row.
// The offset, which spreads several chasers, counts only where the test passes with it. Walls are not looked at.
std::optional<kv_Vector3D> Calc_AttackableNormal(const kv_ICoreActor& actor, const kv_ICoreActor& target,
                                                 int offsetY = 0);
std::optional<kv_Vector3D> Calc_AttackableSkill(const kv_ICoreActor& actor, const kv_ICoreActor& target, int skillCid,
                                                int offsetY = 0);

}  // namespace qd_StateHelper
