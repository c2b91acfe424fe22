#pragma once

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/enums/skill_words.h"
#include "data/record.h"

// Skills and what they do at once. What stays on those who are hit is in state_effect_tables.h, what is seen of it in
// skill_presentation_tables.h.

// Slots with the id 0 are empty.
struct kv_SkillEffectListType {
  SkillEffectCID m_cidSkillEffectCID;
};
struct kv_StateEffectListType {
  StateEffectCID m_cidStateEffectCID;
};

struct kv_SkillTextInfoType {
  int m_nName_TID = 0, m_nSkillType_TID = 0, m_nDescription_TID = 0, m_nSynergyDescription_TID = 0;
};

// Further effects, for as long as something holds. Its kind None is no condition effect.
struct kv_ConditionEffectType {
  SkillConditionType m_eCondition;
  SkillConditionTargetType m_eTarget;
  int m_nProbability = 0;  // in 1/10000
  ComparisonType m_eComparison;
  std::string m_Value;
  kv_List<kv_SkillEffectListType, 5> m_vecConditionSkillEffect;
  kv_List<kv_StateEffectListType, 5> m_vecConditionStateEffect;
};

struct kv_SkillInfoType {
  SkillCID m_cidKey;
  SkillCategoryType m_eCategory;
  SkillPlaceType m_ePlace_Type;
  SkillCombatStateType m_eCombatState_Type;
  bool m_Is_Evadable = false;
  bool m_Is_Suicide = false;  // the caster dies of it
  bool m_Is_Connect = false;  // it counts for the skill chain
  ElementalType m_eElemental_Type = ElementalType::Zero;
  int m_nCasting_Time = 0, m_nCoolDown_Time = 0;  // ms
  int m_nCast_Min_Distance = 0, m_nCast_Max_Distance = 0;
  SkillAffectFilterType m_eAffect_Filter = SkillAffectFilterType::Enemy;
  SkillAffectRangeType m_eAffect_Range = SkillAffectRangeType::Circle;
  SkillAffectCenterType m_eAffect_Center = SkillAffectCenterType::Target;
  int m_nAffect_Distance = 0, m_nAffect_Cone_Angle = 0, m_nAffect_Beam_Height = 0;  // the angle in degrees
  SkillCasterPhysicsType m_eCasterPhysicsType;
  int m_nAggroPoint = 0;
  InstanceItemDropType m_eInstanceItem_Drop_Parabola = InstanceItemDropType::Scatter;
  InstanceItemGroupCID m_cidInstanceItem_Group_Unit10, m_cidInstanceItem_Group_Unit3, m_cidInstanceItem_Group_Unit1;
  int m_nStateKey = -1;
  kv_List<kv_SkillEffectListType, 5> m_vecSkillEffect;
  kv_List<kv_StateEffectListType, 5> m_vecStateEffect;
  kv_SkillTextInfoType m_Text_Info;
  kv_ConditionEffectType m_ConditionEffect;
};

// A value means what the type at the same place of its group says. Either list may be the shorter one: the other's rest
// then has the type None or the value "".
struct kv_SkillEffectParamTypeListType {
  SkillFunctionType m_eParam_Type;
};
struct kv_SkillEffectParamListType {
  std::string m_Param_Value;
};

struct kv_SkillEffectGroupInfoType {
  SkillEffectGroupCID m_cidKey;
  int m_nSkill_Rate = 0;
  SkillEffectType m_eEffect_Type;
  SkillEffectRealmType m_eRealm_Type;
  bool m_Damage_Output = false, m_Impact_Signal = false;
  kv_List<kv_SkillEffectParamTypeListType, 4> m_vecParam_Type;
};

struct kv_SkillEffectInfoType {
  SkillEffectCID m_cidKey;
  SkillEffectGroupCID m_cidGroup;
  kv_List<kv_SkillEffectParamListType, 4> m_vecParam_Value;
};

// By the number of blows in a combo.
struct kv_AttackComboDamageRateInfoType {
  int m_cidKey = 0;
  int m_nCombo_Damage = 0;
};

struct kv_SkillConnectEffectInfoType {
  int m_cidKey = 0;
  SkillCID m_Skill_CID;
  int m_nText_TID = 0;
};

struct kv_SkillVoiceTextInfoType {
  SkillCID m_cidKey;
};

namespace kv_DataFactory {

const kv_Table<kv_SkillInfoType>& Skill();
const kv_Table<kv_SkillEffectInfoType>& SkillEffect();
const kv_Table<kv_SkillEffectGroupInfoType>& SkillEffectGroup();
const kv_Table<kv_SkillVoiceTextInfoType>& SkillVoiceTextInfo();
const kv_Table<kv_AttackComboDamageRateInfoType>& AttackComboDamageRate();
const kv_Table<kv_SkillConnectEffectInfoType>& SkillConnectEffect();

}  // namespace kv_DataFactory
