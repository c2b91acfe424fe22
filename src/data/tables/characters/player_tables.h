#pragma once

#include "data/record.h"
#include "data/tables/combat/combat_records.h"
#include "data/tables/shared_records.h"

// Player characters, what they are made of at the start, and the room that they buy.

struct kv_BasicClassListType {
  ClassCID m_cidBasic_Class;
};

struct kv_BasicCombatType {
  std::uint32_t m_Basic_HP = 0;
  int m_nBasic_MP = 0, m_nBasic_LP = 0, m_nBasic_MP_Gen = 0, m_nBasic_Hit_Rate = 0, m_nBasic_Critical_Rate = 0,
      m_nBasic_Critical_Value = 0, m_nBasic_Attack = 0, m_nBasic_Defence = 0;
};

// A player of a class has the row whose id is that of the class.
struct kv_PCInfoType {
  PCCID m_cidKey;
  RaceType m_eRace;
  int m_nBasic_Cost_Limit = 0, m_nBasic_Energy = 0, m_nBasic_LimitPoint = 0;
  int m_nBasic_Accessory_Limit = 0;  // how many are worn at once; there are places for six
  CharacterActCID m_cidActCID;
  kv_List<kv_BasicClassListType, 3> m_vecPC_Basic_Class;
  kv_BasicCombatType m_Basic_Combat;
  kv_LevelUpType m_Levelup_Info;
  kv_ModelResourceType m_ModelResource;  // unused: the class has the model for each gender
};

struct kv_PCPointInfoType {
  int m_cidKey = 0;
};

// The code knows the numbers.
KV_ENUM(CharacterMakingCategoryType, None, Hair, Class, Face, Mark, Skin, Voice);

struct kv_CharacterMakingInfoType {
  int m_cidKey = 0;
  CharacterMakingCategoryType m_eCategoryType;
  GenderType m_eGender;
  ItemAppearanceCID m_cidItemAppearance;  // a voice is the first one of its appearance
  ClassCID m_cidBaseClass;
  std::string m_Description;
  kv_SimpleTextInfoType m_Text_Info;
  kv_IconInfoType m_Icon_Info;
};

// The steps in which fellows and items get more room. A price is that of the step, a value what all steps up to it add.
struct kv_CostGrowthPointInfoType {
  int m_cidKey = 0;
  int m_nFel_Limit_Price = 0, m_nFel_Limit_Increase_Value = 0;
  int m_nItemSlot_Limit_Price = 0, m_nItemSlot_Limit_Increase_Value = 0;
};

namespace kv_DataFactory {

const kv_Table<kv_PCInfoType>& PC();
const kv_Table<kv_CharacterMakingInfoType>& CharacterMaingInfo();
const kv_Table<kv_PCPointInfoType>& PCPointInfo();
const kv_Table<kv_CostGrowthPointInfoType>& CostGrowthPointInfo();

}  // namespace kv_DataFactory
