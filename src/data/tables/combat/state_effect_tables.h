#pragma once

#include "data/enums/character_types.h"
#include "data/enums/skill_words.h"
#include "data/record.h"
#include "data/tables/combat/skill_tables.h"

// What skills leave on those whom they hit, who is immune to it, and what lies on a whole account or party.

struct kv_StateEffectParamListType {
  std::string m_Param_Value;
};

struct kv_AffecterPhysicsType {
  AffectPhysicsType m_eAffectPhysicsType;
  int m_nAffectPhysicsDuration = 0;  // ms, in which nothing else moves the target
};

// One level of a group. Hits that add up lead to the row of their summed level: see kv_StateEffectLevelTable.
struct kv_StateEffectInfoType {
  StateEffectCID m_cidKey;
  StateEffectGroupCID m_cidGroup;
  int m_nLevel = 0;
  int m_nDuration = 0, m_nInterval = 0;  // s; without an interval nothing is repeated
  kv_List<kv_StateEffectParamListType, 4> m_vecParam_Value;
  kv_AffecterPhysicsType m_AffectPhysics;
};

struct kv_StateEffectRestrictionListType {
  SkillRestrictionType m_eRestriction;
};

struct kv_StateEffectGroupInfoType {
  StateEffectGroupCID m_cidKey;
  SkillStateCategoryType m_eCategory;
  StateEffectType m_eState_Effect_Type;
  bool m_Stack_Available = false;  // hits add up their levels
  std::uint32_t m_nStack_Level_Limit = 0;
  StackDurationType m_eStack_Duration_Type;
  kv_List<kv_StateEffectRestrictionListType, 5> m_vecRestriction;
  kv_List<kv_SkillEffectParamTypeListType, 4> m_vecParam_Type;
};

struct kv_ImmuneEffectType {
  StateEffectGroupCID m_cidEffect_CID;
};

// Stands in the rows of classes and monsters.
struct kv_ImmuneType {
  ElementalType m_eImmune_Element_Type;
  ImmuneRestrictionType m_eImmune_Restriction_Type;
  kv_List<kv_ImmuneEffectType, 9> m_vecImmune_Effect_Type;
};

// The server speaks of an account's buffs by these ids.
struct kv_BuffInfoType {
  BuffCID m_cidKey;
  int m_nName_TID = 0;
  int m_nDescription_TID = 0;  // {0} is the buff's value in percent
};

// What the others get when so many have left a mission.
struct kv_MultiSupportBuffInfoType {
  int m_cidKey = 0;
  int m_nName_TID = 0;
};

namespace kv_DataFactory {

const kv_Table<kv_StateEffectInfoType>& StateEffect();
const kv_Table<kv_StateEffectGroupInfoType>& StateEffectGroup();
const kv_Table<kv_BuffInfoType>& BuffInfo();
const kv_Table<kv_MultiSupportBuffInfoType>& MultiSupportBuffInfo();

}  // namespace kv_DataFactory
