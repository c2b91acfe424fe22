#pragma once

#include "data/enums/character_types.h"
#include "data/enums/world_types.h"
#include "data/record.h"

// Missions: where they are played, who may enter, and what decides them. Their rewards have tables of their own.

// The number is that of the layer in the maps whose entities appear. Maps have more layers than there are
// difficulties, and their XML names each.
KV_ENUM(MissionDifficultyType, None, Easy, Normal, Hard, VeryHard, Layer5, Layer6, Layer7, Layer8, Layer9, Layer10,
        Layer11, Layer12, Layer13);
// Which of the party's fellows the mission steers. Random draws anew for each decision.
KV_ENUM(MissionFellowAIProgressType, None, First, Last, RandomOnce, Random);

// Text ids; 0 shows nothing.
struct kv_MissionDescType {
  int m_nName_TID = 0, m_nDesc_TID = 0, m_nHint_TID = 0;
  int m_nPreClear_TID = 0, m_nPreFail_TID = 0;  // with places for the numbers of the rules
  int m_nInClear_TID = 0;
  MissionInClearTextType m_eInClear_TextType;  // what is filled into that one
  int m_nInFail_TID = 0;
  int m_nRelated_NPCIcon = 0;
};

// The type of a condition says whether its text or its value counts. A text is the name of a quest, a mission or an
// interaction.
struct kv_MissionOpenConditionType {
  MissionRepeatableType m_eRepeatable_Type;
  std::string m_Repeatable_Schedule_Start, m_Repeatable_Schedule_End;
  MissionConditionType m_eOpen_Condition_TypeA;
  std::string m_Open_Condition_StrA;
  int m_nOpen_Condition_ValueA = 0;
  MissionConditionType m_eOpen_Condition_TypeB;
  std::string m_Open_Condition_StrB;
  int m_nOpen_Condition_ValueB = 0;
  MissionConditionType m_eClose_Condition_Type;
  std::string m_Close_Condition_Str;
  int m_nClose_Condition_Value = 0;
  int m_nEntering_Ap = 0, m_nEntering_Brem = 0;
  MissionConditionType m_eEntering_Condition_Type;
  std::string m_Entering_Condition_Str;
  int m_nEntering_Condition_Value = 0;
};

struct kv_MissionClearControlType {
  MissionClearType m_eClear_Type;
  int m_nClear_TargetValue = 0;  // a count, or the sector to clear
  MonsterCID m_cidClear_TargetCID;
  MissionFailType m_eFail_Type;
  int m_nFail_TargetValue = 0;
  MonsterCID m_cidFail_TargetCID;
  int m_nLimit_TimeSec = 0;  // to win by lasting, or to lose by
};

struct kv_MissionFellowAIType {
  AIEventGroupCID m_cidAIEventGroupID;
  MissionFellowAIProgressType m_eAIProgressType;
};

struct kv_MissionExInfoType {
  MissionCID m_cidKey;
  MissionRewardCID m_cidMissionRewardCID;
  ZoneCID m_cidZone;
  kv_TextId m_nLevel = 1;
  MissionType m_eMissionType;
  bool m_TimeAtkMission = false;
  int m_nTimeAtk_Duration01 = 0, m_nTimeAtk_Duration02 = 0, m_nTimeAtk_Duration03 = 0;  // s
  MonsterCID m_cidSpecialTargetMonsterCID;
  ElementalType m_eElemental;
  MissionDifficultyType m_eDifficulty;
  MissionPlayType m_eMultiPlay = MissionPlayType::Single;
  int m_nEasyLayer_Rate = 0, m_nNormalLayer_Rate = 0, m_nHardLayer_Rate = 0, m_nVHardLayer_Rate = 0;
  MissionProgressType m_eMissionProgressType;
  kv_MissionDescType m_Desc;
  kv_MissionOpenConditionType m_Condition;
  kv_MissionClearControlType m_Control;
  kv_MissionFellowAIType m_FellowAI_Info;
};

namespace kv_DataFactory {

const kv_Table<kv_MissionExInfoType>& MissionEx();

}  // namespace kv_DataFactory
