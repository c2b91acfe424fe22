#pragma once

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/record.h"
#include "data/tables/combat/combat_records.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/shared_records.h"

// The fighting professions of players and fellows, and how a player gets from one to another.

// Whence nobody can be attacked.
KV_ENUM(UnAttackableAngleType, None, Nowhere, Behind, Front);
KV_ENUM(ClassStatusType, None, HP, Attack, Defence, Speed, Range);

// By how much each class level raises a value: level × constant + 1 is the factor.
struct kv_ClassConstantType {
  double m_fHP_Con = 0, m_fMP_Con = 0, m_fMP_Gen_Con = 0, m_fHit_Rate_Con = 0, m_fCritical_Con = 0, m_fAttack_Con = 0,
         m_fDefence_Con = 0, m_fClassExp_Con = 0;
};

struct kv_ClassStatusListType {
  ClassStatusType m_eClass_Status_Type;
  int m_nClass_Status_Value = 0;
};
struct kv_ClassStatusAndInfoType {
  ClassType m_eClass;
  WeaponType m_eClass_Weapon;
  ClassRoleCID m_cidClassRole, m_cidOffensiveRole, m_cidDefensiveRole;
  kv_List<kv_ClassStatusListType, 4> m_vecClass_Status_Info;
};

struct kv_ClassBattleType {
  ElementalType m_eClass_Elemental_Type;
  AttackType m_eClass_Atk_Type;
  DefenceType m_eClass_Def_Type;
  int m_nNormal_Attack_Range_Min = 0, m_nNormal_Attack_Range_Max = 0;
};

// The AI asks for these by their place in the list.
struct kv_ClassActiveSkillListType {
  SkillCID m_cidSkill_ID;
  int m_nActivation_Class_Level = 1;
  bool m_AI_CanUse = false;  // it is cast on its own, so the player gets no button for it
  SkillButtonType m_eSkillButtonType;
  bool m_PreemptiveDash = false;
  bool m_Is_MultiSkill = false;  // only for the partner
};
struct kv_ClassPassiveSkillListType {
  SkillCID m_cidSkill_ID;
  int m_nActivation_Class_Level = 1;
  bool m_Is_PartnerSkill = false;
};

struct kv_ClassResourceInfoType {
  GenderType m_eResourceGender;
  int m_nClass_iconIndex = 0;
  kv_ModelResourceType m_ModelResource;
  kv_ClassEquipResourceType m_EquipResource;
};

struct kv_ClassInfoType {
  ClassCID m_cidKey;
  kv_NumberInXml<TargetRoleType> m_eTargetRole;
  int m_nMaxLevelLimit = 0;
  PartyPositionType m_eSet_Position;
  UnAttackableAngleType m_eUnAttackableAngle = UnAttackableAngleType::Nowhere;
  int m_nClass_HPGenRate = 1;           // percent of all HP
  SkillCID m_cidResurrection_Skill_ID;  // with which others revive this one
  SkillCID m_cidSwitchPartner_Hide_Skill_ID, m_cidSwitchPartner_Show_Skill_ID;
  PCClassExpType m_ePC_ClassExp_Type;
  kv_ClassConstantType m_Class_Constant;
  kv_ClassStatusAndInfoType m_Class_Info;
  kv_ClassBattleType m_Class_Battle;
  kv_BasicPhysicalType m_Class_Physical;
  kv_List<kv_ClassActiveSkillListType, 5> m_vecClass_Active_Skill_Info;
  kv_List<kv_ClassPassiveSkillListType, 6> m_vecClass_Passive_Skill_Info;
  kv_SimpleTextInfoType m_Text_Info;
  kv_List<kv_ClassResourceInfoType, 2> m_vecClass_ResourceInfo;
  kv_ImmuneType m_Immune_Info;
};

struct kv_ClassRoleInfoType {
  ClassRoleCID m_cidKey;
  kv_SkippedCell m_Name;
  IconType m_IconType;
  int m_IconIndex = 0;
  int m_RoleDesc_TID = 0;
};

// The mission or quest that must be done, by its name.
struct kv_PCClassChangeActiveQualificationType {
  PCClassActiveQualificationType m_eActiveQualification_Type;
  std::string m_ActiveQualification_Value;
};
struct kv_PCClassChangeQualificationType {
  PCClassChangeQualificationType m_eChangeQualification_Type;
  std::string m_ChangeQualification_Value;
};
struct kv_PCClassChangeConsumeItemListType {
  ItemCID m_cidConsume_Item_CID;
  int m_nConsume_Item_Count = 0;
};

// What opens a class ("Active") and what the change to it then takes ("ClassChange").
struct kv_PCClassChangeInfoType {
  ClassCID m_cidKey;
  PCCID m_cidChange_PCCID;  // has the number of the class
  int m_nClassChangeName_TID = 0, m_nDescription_TID = 0;
  int m_nActive_BaseLevel = 0;
  ClassCID m_cidActive_ClassType;
  int m_nActive_ClassLevel = 0, m_nActive_PlayTime = 0;
  int m_nClassChange_BaseLevel = 0, m_nRequire_Brem = 0;
  ClassCID m_cidClassChange_ClassType;
  int m_nClassChange_ClassLevel = 0;
  kv_List<kv_PCClassChangeActiveQualificationType, 3> m_vecActive_Qualification;
  kv_List<kv_PCClassChangeQualificationType, 3> m_vecChange_Qualification;
  kv_List<kv_PCClassChangeConsumeItemListType, 4> m_vecConsume_Item;
};

namespace kv_DataFactory {

const kv_Table<kv_ClassInfoType>& Class();
const kv_Table<kv_PCClassChangeInfoType>& PCClassChangeInfo();
const kv_Table<kv_ClassRoleInfoType>& ClassRoleInfo();

}  // namespace kv_DataFactory
