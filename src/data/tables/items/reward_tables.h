#pragma once

#include "data/enums/item_types.h"
#include "data/enums/world_types.h"
#include "data/record.h"

// Rewards as the screens show them. What a player gets is the server's word. A reward is named by its key among the
// items, coupons or fellows, as its category says.

KV_ENUM(BremRewardType, None, Fixed, Random);
KV_ENUM(MissionRewardRareHighlightType, None, Normal, Legend);

// The id of such a key; 0 for "None" and for other categories, -1 for a key that its table lacks.
int kv_RewardId(int category, std::string_view key);

struct kv_RewardSlotType {
  MissionRewardCategoryType m_eReward_Category;
  std::string m_RewardCID = "None";
  int m_nReward_Value = 0;
};
struct kv_CollectionRewardSlotType {
  MissionRewardCategoryType m_eReward_Category;
  std::string m_RewardCID = "None";
};
struct kv_MissionRewardExInfoType {
  MissionRewardCID m_cidKey;
  int m_nReward_Brem = 0;
  BremRewardType m_eReward_BremType = BremRewardType::Fixed;
  int m_nReward_Exp = 0, m_nReward_ClassExp = 0;
  NormalRewardCID m_cidNormalRewardCID;
  int m_nRareSlot_Count01 = 0, m_nRareSlot_Count02 = 0, m_nRareSlot_Count03 = 0;
  kv_List<kv_CollectionRewardSlotType, 5> m_vecCollectionReward;  // screens show them only if there are exactly five
  kv_List<kv_RewardSlotType, 3> m_vecTimeAtkReward;               // by the mission's times
  kv_RewardSlotType m_CompleteReward;                             // for the whole collection
  kv_RewardSlotType m_SpecialReward;
};

struct kv_NormalRewardType {
  MissionRewardCategoryType m_eCategory;
  std::string m_RewardCID = "None";
  int m_nRewardValue = 0, m_nNormalRate = 0, m_nRareRate = 0;
  MissionRewardRareHighlightType m_eRareHighlight;
};
struct kv_NormalRewardInfoType {
  NormalRewardCID m_cidKey;
  kv_List<kv_NormalRewardType, 15> m_vecNormalReward;
};

struct kv_DailyRewardType {
  int m_nReward_Index = 0;
  PresentType m_eReward_Type;
  std::string m_Reward_CID = "None";
  int m_nReward_Count = 0;
};
// One period of login rewards. The days of the server's notice count from 1.
struct kv_DailyRewardInfoType {
  int m_cidKey = 0;
  kv_List<kv_DailyRewardType, 7> m_vecReward_Login, m_vecReward_ContinueLogin;
  kv_DailyRewardType m_Reward_Bonus;
};

struct kv_RewardItemType {
  PresentType m_eReward_Type;
  std::string m_Reward_CID = "None";
  int m_nReward_Count = 0;
};
struct kv_FriendCodeRewardInfoType {
  int m_cidKey = 0;
  int m_nFriendCodeCount = 0;
  kv_List<kv_RewardItemType, 3> m_vecRewardItem;
};

namespace kv_DataFactory {

const kv_Table<kv_MissionRewardExInfoType>& MissionRewardExInfo();
const kv_Table<kv_NormalRewardInfoType>& NormalRewardInfo();
const kv_Table<kv_DailyRewardInfoType>& LoginRewardInfo();
const kv_Table<kv_FriendCodeRewardInfoType>& FriendCodeRewardInfo();

}  // namespace kv_DataFactory
