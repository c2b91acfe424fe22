#pragma once

#include <cstdint>
#include <optional>

#include "base/maths/geometry.h"

class vs_ActorEntity;
class vs_EntityFactory;
class vs_SkillStateSetInfo;
struct kv_SkillInfoType;
struct kv_StateEffectInfoType;

// One launch of a skill: gathering, effects, notice. The effects' notices come first, under the use's action key.
namespace qdvs_SkillHelper {

// Replaces the use's targets with those whom the skill takes in and its filter admits, seen from the use's current
// caster position. Enemies who prevent it are left out.
void gatherTargets(const kv_SkillInfoType& skill, const vs_ActorEntity& caster, vs_SkillStateSetInfo& use,
                   vs_EntityFactory& registry);
// Rolls for each of the use's targets, lets the effects act, and writes the outcome into its record. The centre is what
// they are pushed from or pulled to; the weight is in percent.
void AffectTarget(const kv_SkillInfoType& skill, vs_ActorEntity& caster, vs_SkillStateSetInfo& use,
                  const kv_Vector3D& centre, int weight, vs_EntityFactory& registry);
void BroadCastLaunch(vs_ActorEntity& caster, const vs_SkillStateSetInfo& use, bool isPump, bool connects);

// All three at once, for passive skills, auras and the chain. 0 or a kv_BattleRefusal.
int SkillLaunch(const kv_SkillInfoType& skill, vs_ActorEntity& caster, vs_SkillStateSetInfo& use, bool isPump);

// Where a use aims. None at an enemy who has died since it was asked for.
std::optional<kv_Vector3D> CalcAffectGuidePosEx(const kv_SkillInfoType& skill, const vs_ActorEntity& target);
kv_Vector3D affectCentre(const kv_SkillInfoType& skill, const kv_Vector3D& casterPos, const kv_Vector3D& guidePos);
// Where a state throws its target, walls aside. False for one that stands on the centre.
bool PhysicalAffectTargetMove(const kv_StateEffectInfoType& state, const kv_Vector3D& targetPos,
                              const kv_Vector3D& centre, kv_Vector3D& goal);

}  // namespace qdvs_SkillHelper
