#pragma once

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/record.h"
#include "data/tables/combat/combat_records.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/shared_records.h"

// Monsters, what they come out of, and the totems that skills set up.

// At a level it has (basic + level × gain) × (1 + grade constant).
struct kv_BasicMonsterCombatExType {
  int m_nBasic_HP = 0, m_nBasic_Attack = 0, m_nBasic_Defence = 0;
  int m_nBasic_Hit_Rate = 0, m_nBasic_Evade_Rate = 0, m_nBasic_Critical_Rate = 0, m_nBasic_Critical_Value = 0;
  int m_nNormal_Attack_Range_Min = 0, m_nNormal_Attack_Range_Max = 0;
};
struct kv_MonsterLevelUpExType {
  int m_nLevel_Up_HP = 0, m_nLevel_Up_Attack = 0, m_nLevel_Up_Defence = 0;
};

struct kv_MonsterBehaviorExType {
  bool m_Die_Check = true;
  int m_nSurvival_Time = 0;
  bool m_Survival_Check = false;
};
struct kv_MonsterEquipResourceEx {
  std::string m_Equip_File = "None";
};
struct kv_AIType {
  AIEventGroupCID m_cidAIEventGroupID;
  int m_nVisible_Range = 0;
  int m_nCorpse_Time = 0;  // ms
};
struct kv_MonsterSkillType {
  SkillCID m_cidActive_SkillID;
};

struct kv_MonsterExInfoType {
  MonsterCID m_cidKey;
  RaceType m_eRace;
  MonsterGradeType m_eGrade;
  ClassType m_eClass;  // also the id of a class, which says whence it can't be attacked
  TargetRoleType m_eTargetRoleType;
  double m_fGrade_Constant = 0;
  bool m_Visible = false;
  bool m_Targeting = false;  // else nobody can aim at it
  bool m_Immortal = false;
  bool m_Prop = false;  // scenery: neither shadow nor point on the map
  bool m_GroupNotify = false;
  int m_nName_TID = 0;
  int m_nLP_Bonus = 100;
  AllianceType m_eLocalAlliance;
  CharacterActCID m_cidActCID;
  std::string m_OnlyDisplayLv = "None";  // a boss shows this text for its level
  kv_BasicPhysicalType m_Basic_Physical;
  kv_BasicBattleType m_Basic_Battle;
  kv_BasicMonsterCombatExType m_Basic_Combat;
  kv_MonsterLevelUpExType m_LevelUp_Info;
  kv_MonsterBehaviorExType m_Behavior_Info;
  kv_SimpleTextInfoType m_Text_Info;
  kv_ModelResourceType m_Resource_Info;
  kv_MonsterEquipResourceEx m_EquipResource;
  kv_AIType m_AI_Info;
  kv_List<kv_MonsterSkillType, 5> m_vecSkill_Info;
  kv_ImmuneType m_Immune_Info;
};

// Each cycle brings one monster, with the rate as its chance in 1/10000, while fewer than the limit are alive. Maps may
// say otherwise for a single spawner.
struct kv_MonsterSpawnInfoType {
  MonsterSpawnCID m_cidKey;
  MonsterCID m_cidSpawn_Generate_MonsterType;
  int m_nSpawn_CycleMs = 0;
  int m_nSpawn_LimitPopulation = 0;
  int m_nSpawn_Generate_Rate = 10000;
  int m_nSpawn_Generate_Lv = 1;
  AllianceType m_eSpawn_Generate_Alliance = AllianceType::Red;
};

using kv_TotemBasicCombatType = kv_BasicMonsterCombatExType;
using kv_TotemLevelUpType = kv_MonsterLevelUpExType;

struct kv_TotemInfoType {
  TotemInfoCID m_cidKey;
  SkillCID m_cidSkill_CID;
  bool m_Is_Visible = false, m_Is_Targetable = false, m_Is_Inherit_Owner_Stats = false;
  kv_BasicBattleType m_Basic_Battle;
  kv_TotemBasicCombatType m_Basic_Combat;
  kv_TotemLevelUpType m_LevelUp_Info;
  kv_ModelResourceType m_Resource_Info;
};

namespace kv_DataFactory {

const kv_Table<kv_MonsterExInfoType>& Monster();
const kv_Table<kv_MonsterSpawnInfoType>& MonsterSpawn();
const kv_Table<kv_TotemInfoType>& TotemInfo();

}  // namespace kv_DataFactory
