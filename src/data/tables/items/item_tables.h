#pragma once

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/enums/item_types.h"
#include "data/enums/screen_types.h"
#include "data/record.h"

// Items, how they look when worn and what they add to their wearer.

struct kv_ItemBaseInfoType {
  ItemCID m_cidKey;
  ItemCategoryType m_eItem_Category;
  ItemGradeType m_eItem_Grade;
  ItemGoalType m_eItem_Goal;
  CraftCID m_cidItem_UpgradeRecipe;
  GachaEffectType m_eGachaEffect;
  int m_nSharpness_Value = 0, m_nSharpness_BasePrice = 0, m_nSharpness_PointPrice = 0;  // of a repair: base + points
  int m_nItem_UI_Icon = 0;
  std::string m_Item_Drop_Icon;
  IconType m_eIconType;
  int m_nIconIndex = 0;
  int m_nName_TID = 0, m_nDescription_TID = 0, m_nSummary_TID = 0;
  ItemTradeType m_eTrade_Type;
  int m_nPrice_Buy = 0, m_nPrice_Sell = 0;  // players sell at a store's share of the first
  ItemStackType m_eStack_Type;
  ItemStackMaxType m_eStack_MaxCNT_Type;

  // Who may wear it: 0 stands for anybody, and -1, an empty cell, for nobody.
  ClassAvailableType m_eRequire_AvailableType;
  int m_nRequire_BaseLevel = 0;
  ClassCID m_cidRequire_Class;
  int m_nRequire_ClassLevel = 0;
  WeaponType m_eRequire_WeaponType;
  GenderType m_eRequire_Gender;
  RaceType m_eRequire_Race;
  ElementalType m_eRequire_Elemental;
  int m_nRequire_FishingLevel = 0;

  ItemEquipSlotType m_eLink_EquipSlot;
  ItemAppearanceCID m_cidLink_AppearanceCID;
  ItemChangeDataType m_eChangeData_Type;
  std::string m_ChangeData_Link;  // the key of the prop that the item becomes
};

struct kv_ItemEquipResourceType {
  std::string m_EquipResource;
};
struct kv_VoiceActType {
  CharacterActCID m_cidActCID;
};
struct kv_ItemAppearanceInfoType {
  ItemAppearanceCID m_cidKey;
  bool m_HairSlot_Hide = false, m_FaceSlot_Hide = false, m_TopSlot_Hide = false, m_BottomSlot_Hide = false;
  bool m_BodybackSlot_Hide = false, m_FaceTop_Hide = false, m_FreeParts_Hide = false, m_Specific_Hide = false;
  kv_List<kv_ItemEquipResourceType, 3> m_vecEquipResource;
  kv_List<kv_VoiceActType, 3> m_vecVoiceAct;  // only the first is heard
};

struct kv_ItemEquipConstEffectParamType {
  ItemEquipFunctionType m_eConstEffect_Type;
  int m_nConstEffect_Value = 0;
};
struct kv_ItemEquipRandomEffectParamType {};

// The row of an item that is worn has the item's id.
struct kv_ItemEquipmentEffectInfoType {
  ItemCID m_cidKey;
  ElementalType m_eElemental_Type;
  AttackType m_eAttack_Type;
  DefenceType m_eDefence_Type;
  int m_nRandom_Effect_Min = 0, m_nRandom_Effect_Max = 0;
  ElementalType m_eDP_Elemental_Type;  // of the dragon form; None: the weapon's own
  int m_nDP_Icon = 0;
  SkillCID m_cidSkillEffect_SkillCID;
  kv_List<kv_ItemEquipConstEffectParamType, 5> m_vecConst_Effect;  // the fourth is what is special about a fishing rod
  kv_List<kv_ItemEquipRandomEffectParamType, 5> m_vecRandom_Effect;
};

namespace kv_DataFactory {

const kv_Table<kv_ItemBaseInfoType>& ItemBaseInfo();
const kv_Table<kv_ItemAppearanceInfoType>& ItemAppearanceInfo();
const kv_Table<kv_ItemEquipmentEffectInfoType>& ItemEquipmentEffectInfo();

}  // namespace kv_DataFactory
