/*
 * Sorts skills and state effect groups into kinds by comparing fields of their table rows. The
 * answers build on each other: hasOneTarget, IsRangeSkill and IsLineSkill split the range types,
 * and the tests for self, lock-on and aura skills combine them with centre, filter or category.
 * Several tests are spans of an enum, so the order of its values matters. The two finders look a
 * skill up by id and collect the effects in its slots.
 */
#include "rules/skills/skill_kinds.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"

namespace qd_SkillHelper {
namespace {

using Range = SkillAffectRangeType;
using Centre = SkillAffectCenterType;

constexpr int HEALING_GROUPS[] = {1003, 1004, 4003, 4006, 4009};
constexpr int DAMAGE_GROUPS[] = {1, 2, 3, 4, 5, 1001, 1002};

// A skill without a range type counts as one for a single target.
bool hasOneTarget(const kv_SkillInfoType& skill) {
  return skill.m_eAffect_Range == Range::None || skill.m_eAffect_Range == Range::Single;
}

}  // namespace

bool IsSelfSkill(const kv_SkillInfoType& skill) {
  return hasOneTarget(skill) && skill.m_eAffect_Center == Centre::Caster;
}

bool IsRangeSkill(const kv_SkillInfoType& skill) {
  // Relies on the four shapes standing next to each other in the enum. A new one must go between
  // Entire and Cone to count.
  return skill.m_eAffect_Range >= Range::Entire && skill.m_eAffect_Range <= Range::Cone;
}

bool IsLineSkill(const kv_SkillInfoType& skill) {
  return skill.m_eAffect_Range == Range::Beam || skill.m_eAffect_Range == Range::Cone;
}

// With one target, the centre decides. Beams and cones lock on whatever their centre, as they need
// something to point at, and Entire doesn't. A circle around the caster locks on just when it is
// meant for enemies, while one around anything else does so with every filter.
bool IsLockOnTargetSkill(const kv_SkillInfoType& skill) {
  const int centre = skill.m_eAffect_Center;
  if (hasOneTarget(skill)) return centre == Centre::Target;
  if (skill.m_eAffect_Range != Range::Circle) return IsLineSkill(skill);
  const bool isAroundCaster = centre == Centre::None || centre == Centre::Caster;
  return !isAroundCaster || skill.m_eAffect_Filter == SkillAffectFilterType::Enemy;
}

bool IsAuraPassiveSkill(const kv_SkillInfoType& skill) {
  return IsRangeSkill(skill) && IsPassiveSkill(skill) && skill.m_eAffect_Center == Centre::Caster;
}

bool IsCasterPhysicalMove(const kv_SkillInfoType& skill) {
  return skill.m_eCasterPhysicsType >= SkillCasterPhysicsType::Dash &&
         skill.m_eCasterPhysicsType <= SkillCasterPhysicsType::Charge;
}

bool IsFellowSwitchSkill(int skillCid) {
  return skillCid == kv_ConstVars::FELLOW_SWITCH_SKILL_HIDE_CID ||
         skillCid == kv_ConstVars::FELLOW_SWITCH_SKILL_SHOW_CID;
}

bool IsExistConditionEffect(const kv_SkillInfoType& skill) {
  const int kind = skill.m_ConditionEffect.m_eCondition;
  // Both ends are left out: None means no condition, and MAX lies behind the last kind.
  return kind > SkillConditionType::None && kind < SkillConditionType::MAX;
}

// Looks at the target type alone. Whether there is a condition at all is for
// IsExistConditionEffect to say.
bool IsCasterConditionEffect(const kv_SkillInfoType& skill) {
  return skill.m_ConditionEffect.m_eTarget == SkillConditionTargetType::Caster;
}

bool IsTargetConditionEffect(const kv_SkillInfoType& skill) {
  return skill.m_ConditionEffect.m_eTarget == SkillConditionTargetType::Target;
}

bool IsExistConditionProability(const kv_SkillInfoType& skill) {
  return skill.m_ConditionEffect.m_eCondition == SkillConditionType::Chance;
}

// An id of 0 marks an empty slot. The rest come in slot order, and an id in two slots comes twice.
void FindValidStateEffectCID(int skillCid, std::vector<int>& out) {
  if (const auto* skill = kv_DataFactory::Skill().Get(skillCid))
    for (const auto& slot : skill->m_vecStateEffect)
      if (slot.m_cidStateEffectCID != 0) out.push_back(slot.m_cidStateEffectCID);
}

void FindValidSkillEffectCID(int skillCid, std::vector<int>& out) {
  if (const auto* skill = kv_DataFactory::Skill().Get(skillCid))
    for (const auto& slot : skill->m_vecSkillEffect)
      if (slot.m_cidSkillEffectCID != 0) out.push_back(slot.m_cidSkillEffectCID);
}

bool IsHealingStateEffect(int groupCid) { return std::ranges::count(HEALING_GROUPS, groupCid) > 0; }
bool IsDamageStateEffect(int groupCid) { return std::ranges::count(DAMAGE_GROUPS, groupCid) > 0; }

}  // namespace qd_SkillHelper
