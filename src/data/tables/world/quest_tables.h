#pragma once

#include "data/enums/item_types.h"
#include "data/enums/world_types.h"
#include "data/record.h"
#include "data/tables/shared_records.h"

// Quests and achievements. The server knows who has which and how far they are; these rows say what they are. Targets
// and values are the names of what their type says.

KV_ENUM(QuestOpenType, None, Level, Quest, Mission);
struct kv_OpenQualificationType {
  QuestOpenType m_eOpen_Type;
  std::string m_Open_Value;
};

struct kv_AutoMoveType {
  QuestAutoMoveType m_eAutoMove_Type;
  std::string m_AutoMove_Value;
};

struct kv_PurposeType {
  int m_nPurpose_Index = 0;  // by which the server reports progress; of two equal ones the first counts
  QuestActionType m_ePurpose_Action;
  std::string m_Purpose_Target;
  int m_nPurpose_Number = 0;
  WorldmapSpotCID m_cidWorldmap_Spot;
  MissionCID m_cidWorldmap_Mission;
  int m_nObject_TID = 0;
};

struct kv_RewardType {
  QuestRewardType m_eReward_Type;
  std::string m_Reward_Target;
  int m_nReward_Number = 0;
};

struct kv_QuestInfoType {
  QuestCID m_cidKey;
  QuestType m_eType;
  NPCCID m_cidConnect_NPC;
  bool m_Quest_Repeat = false;
  QuestCID m_cidNext_Quest;
  int m_nComment_TID = 0;
  kv_List<kv_OpenQualificationType, 4> m_vecOpenQualification;
  kv_AutoMoveType m_AutoMove;
  kv_List<kv_PurposeType, 3> m_vecPurpose;
  kv_List<kv_RewardType, 4> m_vecReward;
  kv_SimpleTextInfoType m_Text_Info;
};

KV_ENUM(AchievementType, None, Battle, Growth, Town, Friends);
KV_ENUM(AchievementActionType, None, Mission_Clear, Monster_Hunt, Get_Item, Level, FriendCode = 19);
using kv_AchievementOpenQualificationType = kv_OpenQualificationType;
struct kv_AchievementActionType {
  AchievementActionType m_eAction_Type;
};
struct kv_AchievementPurposeType {
  int m_nPurpose_Name_TID = 0;
  int m_nPurpose_Number = 0;
  kv_List<kv_AchievementActionType, 2> m_vecPurpose_Action;
};
struct kv_AchievementRewardType {
  PresentType m_eReward_Type;
  std::string m_Reward_Target;
  int m_nReward_Number = 0;
};

// Ids run from 1 without gaps.
struct kv_AchievementInfoType {
  AchievementCID m_cidKey;
  AchievementType m_eType;
  bool m_IsEvent = false;
  AchievementCID m_cidNext_Achievement;
  AchievementServiceType m_eServiceType = AchievementServiceType::QAV;
  std::string m_Service_ID;  // its name at an outside service
  kv_List<kv_AchievementOpenQualificationType, 4> m_vecOpenQualification;
  kv_AchievementPurposeType m_Purpose;
  kv_List<kv_AchievementRewardType, 4> m_vecReward;
};

namespace kv_DataFactory {

const kv_Table<kv_QuestInfoType>& Quest();
const kv_Table<kv_AchievementInfoType>& AchievementInfo();

}  // namespace kv_DataFactory
