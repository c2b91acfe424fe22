#pragma once

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/record.h"
#include "data/tables/combat/combat_records.h"
#include "data/tables/shared_records.h"

// The companions of a player. How they grow is in fellow_growth_tables.h.

KV_ENUM(FellowGroupType, None, Party, Story, Event);
// The curves of their experience.
KV_ENUM(FellowBaseExpType, None, Type1, Type2, Type3, Type4, Type5, Type6, Type7, Type8, Type9, Type10);

struct kv_FellowAIType {
  AIEventGroupCID m_cidAIEventGroupID;
  int m_nVisible_Range = 0;
};

struct kv_FellowNPCBasicCombatType {
  std::uint32_t m_Basic_HP = 0;
  int m_nBasic_Attack = 0, m_nBasic_Defence = 0, m_nBasic_Critical_Value = 0, m_nBasic_Critical_Rate = 0;
};

// Its id is also the index of its icon.
struct kv_FellowNPCInfoType {
  FellowCID m_cidKey;
  FellowGroupType m_eFellow_Group;
  int m_nFellow_Cost = 100;
  int m_nFellow_Value_Class = 0;
  RaceType m_eFellow_Basic_Race = RaceType::Human;
  GenderType m_eFellow_Gender = GenderType::Male;
  ClassCID m_cidFellow_Basic_Class;
  FellowRarityType m_eFellow_Rarity = FellowRarityType::Common;
  int m_nFellow_Rarity_Value = 0;
  std::uint32_t m_Fellow_Card_Exp = 0;
  int m_nFellow_Category = 0;
  FellowBaseExpType m_eFellow_BaseExp_Type = FellowBaseExpType::Type1;
  int m_nFellow_Rate = 100;
  int m_nFellow_AccessoryLimit_Count = 0;
  int m_nFellow_BaseLv_Limit = 1;
  CharacterActCID m_cidActCID;
  int m_nSacrifice_Exp_Value = 0;  // what it gives to another fellow; 0: as its curve says
  int m_nFellow_Dragon_Exp = 0;    // and to the dragon; 0: dragons don't take it
  int m_nFellowRecyclePoint = 0;
  kv_FellowAIType m_AI_Info;
  kv_FellowNPCBasicCombatType m_Basic_Combat;
  kv_LevelUpType m_Levelup_Info;
  kv_SimpleTextInfoType m_Text_Info;
  kv_IconInfoType m_Icon;
  kv_NumberInXml<FellowSpecificType> m_eFellowSpecificType;
};

namespace kv_DataFactory {

const kv_Table<kv_FellowNPCInfoType>& Fellow();

}  // namespace kv_DataFactory
