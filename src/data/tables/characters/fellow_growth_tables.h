#pragma once

#include "data/enums/character_types.h"
#include "data/record.h"

// What it costs and brings when fellows are reinforced, break through to another kind, or are combined. Ratios are in
// 1/10000. Items are needed up to the size of their stack at most.

struct kv_FellowNPCUpgradeClassConsumeItemListType {
  ItemCID m_cidConsume_Item_CID;
  int m_nConsume_Item_Count = 0;
};

// One breakthrough. The steps behind an impossible one are out of reach.
struct kv_FellowNPCUpgradeClassType {
  bool m_ClassUpgrade_Possibility = false;
  FellowCID m_cidChange_Fellow_CID;
  int m_nClassUpgrade_Require_BaseLv = 0, m_nClassUpgrade_Require_ClassLv = 0;
  int m_nConsume_Brem = 0;
  kv_List<kv_FellowNPCUpgradeClassConsumeItemListType, 4> m_vecConsume_Item;
};

// By the fellow with which the line starts.
struct kv_FellowClassUpgradeInfoType {
  FellowCID m_cidKey;
  kv_List<kv_FellowNPCUpgradeClassType, 5> m_vecUpgrade_Class_Info;
};

// A reinforcement costs what the fellow's rarity says, and on top of it what the class level adds that it leads to.
struct kv_FellowClassLevelUpRarityConsumeItemListType {
  ItemCID m_cidConsume_Item_CID;
  int m_nConsume_Item_Count = 0;
};
struct kv_FellowClassLevelUpRarityInfoType {
  int m_cidKey = 0;
  int m_nConsume_Brem = 0;
  kv_List<kv_FellowClassLevelUpRarityConsumeItemListType, 4> m_vecConsume_Item;
};
struct kv_FellowClassLevelUpItemTuneCountType {
  int m_nValue = 0;
};
struct kv_FellowClassLevelUpTuneInfoType {
  int m_cidKey = 0;
  int m_nConsume_Brem_Tune = 0;
  kv_List<kv_FellowClassLevelUpItemTuneCountType, 4> m_vecConsume_Item_Count_Tune;
};

// Combining, by the base level. The cost is that of the level which it leads to.
struct kv_FellowSacrificeInfoType {
  int m_cidKey = 0;
  int m_nConsume_Brem = 0;
  double m_fEqualFellow_BonusExp = 0, m_fBigSuccess_BonusExp = 0;  // percent
};

// What a fellow gives that is used up, by its FellowBaseExpType.
struct kv_FellowBaseExpTypeInfoType {
  int m_cidKey = 0;
  int m_nExp = 0;
  int m_nRatio = 0;  // of the experience that it has gathered itself
};

// How promising the fellows are that get used up.
struct kv_FellowReinforceFactorRarityValueType {
  FellowRarityType m_eReinforceRarity;
  int m_nReinforceValue = 0;
};
struct kv_FellowReinforceFactorType {
  int m_nReinforceRarityRatio = 10000, m_nReinforceBaseLevelRatio = 1000, m_nReinforceClassLevelRatio = 1000,
      m_nReinforceCountRatio = 20000;
  kv_List<kv_FellowReinforceFactorRarityValueType, 6> m_vecReinforceRarityValue;
};
struct kv_FellowCombineFactorRarityValueType {
  FellowRarityType m_eCombineRarity;
  int m_nCombineValue = 0;
};
struct kv_FellowCombineFactorType {
  int m_nCombineRarityRatio = 10000, m_nCombineClassLevelRatio = 1000, m_nCombineCountRatio = 20000;
  kv_List<kv_FellowCombineFactorRarityValueType, 6> m_vecCombineRarityValue;
};

// What one point of a reinforcement's bonus adds.
struct kv_FellowReinforceBonusType {
  int m_nHP = 0, m_nAttack = 0, m_nDefense = 0;
};
struct kv_FellowUpgradeInfoType {
  static constexpr int ROW = 1;  // the only one that counts
  int m_cidKey = 0;
  kv_FellowReinforceFactorType m_FellowReinforceFactorInfo;
  kv_FellowCombineFactorType m_FellowCombineFactorInfo;
  kv_FellowReinforceBonusType m_FellowReinforceBonusInfo;
};

namespace kv_DataFactory {

const kv_Table<kv_FellowBaseExpTypeInfoType>& FellowBaseExpType();
const kv_Table<kv_FellowClassUpgradeInfoType>& FellowClassUpgrade();
const kv_Table<kv_FellowClassLevelUpRarityInfoType>& FellowClassLevelUpRarity();
const kv_Table<kv_FellowClassLevelUpTuneInfoType>& FellowClassLevelUpTune();
const kv_Table<kv_FellowSacrificeInfoType>& FellowSacrifice();
const kv_Table<kv_FellowUpgradeInfoType>& FellowUpgrade();

}  // namespace kv_DataFactory
