#pragma once

#include <vector>

#include "data/tables/combat/state_effect_tables.h"

// What kind of skill or state a row describes.
namespace qd_SkillHelper {

// --- Whom it takes in ---

bool IsSelfSkill(const kv_SkillInfoType& skill);
bool IsRangeSkill(const kv_SkillInfoType& skill);  // all, a circle, a beam or a cone
bool IsLineSkill(const kv_SkillInfoType& skill);   // a beam or a cone
bool IsLockOnTargetSkill(const kv_SkillInfoType& skill);

// --- How it is used ---

inline bool IsPassiveSkill(const kv_SkillInfoType& skill) { return skill.m_eCategory == SkillCategoryType::Passive; }
inline bool IsTotemSkill(const kv_SkillInfoType& skill) { return skill.m_eCategory == SkillCategoryType::Totem; }
inline bool IsPeaceSkill(const kv_SkillInfoType& skill) {
  return skill.m_eCombatState_Type == SkillCombatStateType::Peace;
}
inline bool IsSelfPassiveSkill(const kv_SkillInfoType& skill) { return IsSelfSkill(skill) && IsPassiveSkill(skill); }
bool IsAuraPassiveSkill(const kv_SkillInfoType& skill);
bool IsCasterPhysicalMove(const kv_SkillInfoType& skill);
inline bool IsAffectCenterMove(const kv_SkillInfoType& skill) { return IsCasterPhysicalMove(skill); }
bool IsFellowSwitchSkill(int skillCid);

// --- Its condition effect ---

bool IsExistConditionEffect(const kv_SkillInfoType& skill);
bool IsCasterConditionEffect(const kv_SkillInfoType& skill);
bool IsTargetConditionEffect(const kv_SkillInfoType& skill);
bool IsExistConditionProability(const kv_SkillInfoType& skill);  // the chance is the whole condition

// --- Its effects ---

// Both append the ids of the slots that are not empty; a skill without a row has none.
void FindValidStateEffectCID(int skillCid, std::vector<int>& out);
void FindValidSkillEffectCID(int skillCid, std::vector<int>& out);

inline bool IsAffectTargetPhysicalMove(const kv_StateEffectInfoType& state) {
  return state.m_AffectPhysics.m_eAffectPhysicsType == AffectPhysicsType::Move;
}
bool IsHealingStateEffect(int groupCid);
bool IsDamageStateEffect(int groupCid);

}  // namespace qd_SkillHelper
