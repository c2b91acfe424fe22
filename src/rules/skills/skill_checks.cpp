/*
 * Runs the checks before a cast in a fixed order and returns the first refusal. CheckSkill and
 * CheckSkillRevive both begin with checkCaster and end in the same range check. CheckSkillState
 * stands apart: CheckSkill does not ask whether the actor is already casting, so a caller who
 * needs that must ask both.
 */
#include "rules/skills/skill_checks.h"

#include "data/data_factory.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "rules/attack_range.h"
#include "rules/skills/skill_kinds.h"
#include "world/actors/core_actor.h"

namespace qd_SkillHelper {
namespace {

using Refusal = kv_BattleRefusal;

constexpr double REVIVE_MARGIN = 30;  // one must stand that much nearer than the skill says

// Once this returns NONE, both pointers may be dereferenced. The callers test the result as a
// condition, which needs NONE to be 0.
int checkCaster(const kv_ICoreActor* caster, const kv_SkillInfoType* skill) {
  if (!caster) return Refusal::NO_CASTER;
  if (!caster->IsAlive()) return Refusal::CASTER_DEAD;
  return skill ? Refusal::NONE : Refusal::UNKNOWN_SKILL;
}

}  // namespace

int CheckSkillState(const kv_ICoreActor& actor) { return actor.isCasting() ? Refusal::ALREADY_CASTING : Refusal::NONE; }

int CheckSkill(const kv_IEntityFactory& registry, const kv_ICoreActor* caster, int skillCid, std::uint32_t targetId,
               bool checkRange) {
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  if (const int refusal = checkCaster(caster, skill)) return refusal;
  if (caster->IsInCombat() && IsPeaceSkill(*skill)) return Refusal::IN_COMBAT;
  // The friend's skill is excused from the readiness test, but not from the combat test above.
  if (!caster->IsEnableUseSkill(skillCid) && !IsFriendSkill(skillCid)) return Refusal::SKILL_NOT_READY;
  // Other skills are done here, so their targetId is never looked up and may be anything.
  if (!IsLockOnTargetSkill(*skill)) return Refusal::NONE;

  const kv_IEntity* entity = registry.Get(targetId);
  const kv_ICoreActor* target = entity ? entity->asActor() : nullptr;
  if (!target || !target->IsAlive()) return Refusal::INVALID_TARGET;
  // Even without the range check, the target must exist and be alive.
  if (!checkRange) return Refusal::NONE;
  return CheckSkillCastRange(*caster, *target, skill->m_nCast_Min_Distance, skill->m_nCast_Max_Distance);
}

// Asks neither about combat nor readiness. A skill that reaches 100 is checked here with a maximum
// of 70.
int CheckSkillRevive(const kv_ICoreActor* caster, const kv_ICoreActor& fallen, int skillCid) {
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  if (const int refusal = checkCaster(caster, skill)) return refusal;
  return CheckSkillCastRange(*caster, fallen, skill->m_nCast_Min_Distance, skill->m_nCast_Max_Distance - REVIVE_MARGIN);
}

int CheckSkillCastRange(const kv_ICoreActor& caster, const kv_ICoreActor& target, double min, double max) {
  return qd_StateHelper::IsIn_VisualRange(caster, target, caster.CurPos(), target.CurPos(), min, max)
             ? Refusal::NONE
             : Refusal::OUT_OF_RANGE;
}

// Height does not count, and a move of exactly the allowed distance passes.
int CheckPhysicalRange(const kv_Vector3D& current, const kv_Vector3D& requested, double allowed) {
  return qd_Vector3DHelper::Dist2D(current, requested) <= allowed ? Refusal::NONE : Refusal::MOVE_TOO_FAR;
}

bool IsFriendSkill(int skillCid) {
  // exists() has to be asked before the model is fetched. Without player data no skill is a
  // friend's, so CheckSkill then applies the readiness test to every skill.
  const auto* lender = kv_UserDB::exists() ? kv_UserDB::FriendModel().GetActiveFriendSkillData() : nullptr;
  return lender && lender->skillcid == skillCid;
}

bool CanUseFriendSkill() { return kv_UserDB::exists() && kv_UserDB::FriendModel().CanUseActiveFriendSkill(); }

}  // namespace qd_SkillHelper
