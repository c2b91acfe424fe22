#pragma once

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/record.h"

// Dragons: the forms that a player takes in battle, and those who come when they are called.

struct kv_DragonActiveSkillListType {
  SkillCID m_cidActive_Skill_ID;
  SkillButtonType m_eActive_SkillButtonType;
};
struct kv_DragonPassiveSkillListType {
  SkillCID m_cidPassive_Skill_ID;
};
struct kv_DragonAuraListType {
  SkillCID m_cidTransform_AuraEffectCID;
};

// D_FormSearchingTable finds the form of an element and a tier.
struct kv_DragonFormInfoType {
  DragonFormCID m_cidKey;
  int m_nName_TID = 0;
  ElementalType m_eDP_Elemental_Type;
  int m_nDP_Tier_Level = 1;
  int m_nNormal_Move_Speed = 0, m_nCombat_Move_Speed = 0;
  int m_nBasic_HP = 0;  // comes on top of the player's own; attack and defence replace them
  int m_nBasic_Hit_Rate = 0, m_nBasic_Critical_Rate = 0, m_nBasic_Critical_Value = 0;
  int m_nBasic_Attack = 0, m_nBasic_Defence = 0;
  int m_nLevel_Up_HP = 0, m_nLevel_Up_Attack = 0, m_nLevel_Up_Defence = 0;
  int m_nLevel_Up_Critical_Rate = 0, m_nLevel_Up_Critical_Value = 0;
  int m_nNormal_Attack_Range_Min = 0, m_nNormal_Attack_Range_Max = 0, m_nNormal_Attack_Cool_Time = 0;
  AttackType m_eNormal_Attack_Type;
  DefenceType m_eClass_Def_Type = DefenceType::Liquid;
  std::string m_Resource_BinFile, m_Resource_Body_Equip;
  kv_List<kv_DragonActiveSkillListType, 5> m_vecDragonActiveSkillListInfo;
  kv_List<kv_DragonPassiveSkillListType, 5> m_vecDragonPassiveSkillListInfo;
  kv_List<kv_DragonAuraListType, 3> m_vecDragonAuraListInfo;  // by the steps that the gauge had reached
};

// What it takes to leave a tier for the next.
struct kv_DragonFormTierUpInfoType {
  int m_cidKey = 0;
  int m_nConsume_Brem = 0;
  ItemCID m_cidConsume_ItemCID;
  int m_nConsume_Count = 0;
};

// How promising the fellows are that a dragon gets to eat.
struct kv_DragonPromoteRarityFactorType {
  FellowRarityType m_eRarity;
  int m_nValue = 0;
};
struct kv_DragonPromoteInfoType {
  static constexpr int ROW = 1;  // the only one that counts
  int m_cidKey = 0;
  double m_fFellowRarityValueRatio = 7, m_fFellowCountValue = 2;
  kv_List<kv_DragonPromoteRarityFactorType, 6> m_vecFellowRarityValue;
};

// Pictures are materials of the gauge, effects are keys of kv_VcommonEffectTable.
struct kv_SummonDragonRuneType {
  int m_nRune_Res_Empty = 0, m_nRune_Res_Fill = 0;
  int m_nRune_Effect_Begin = 0, m_nRune_Effect_Idle = 0;
};
struct kv_SummonDragonInfoType {
  SummonDragonCID m_cidKey;
  int m_nResEffect = 0;
  kv_List<kv_SummonDragonRuneType, 3> m_vecRuneList;
};

namespace kv_DataFactory {

const kv_Table<kv_DragonPromoteInfoType>& DragonPromote();
const kv_Table<kv_DragonFormInfoType>& DragonFormInfo();
const kv_Table<kv_DragonFormTierUpInfoType>& DragonTierUpInfo();
const kv_Table<kv_SummonDragonInfoType>& SummonDragonInfo();

}  // namespace kv_DataFactory
