#pragma once

#include "data/enums/item_types.h"
#include "data/record.h"
#include "data/tables/shared_records.h"

// What is made of what, and where. An item is upgraded by a recipe that takes the item itself.

struct kv_CraftMaterialType {
  ItemCID m_cidItemCID;
  int m_nItemCount = 0;
};
struct kv_CraftRewardType {
  ItemCID m_cidItemCID;
  int m_nItemCount = 0, m_nItemPercent = 0;
};
struct kv_CraftRewardHideType {
  bool m_Craft_Reward_Hide = false;
};
struct kv_CraftInfoType {
  CraftCID m_cidKey;
  CategoryDetailType m_eCraft_Category;  // a tab of the building
  int m_nCraft_Category_Order = 0;       // the highest comes first
  int m_nCraft_Brem = 0;
  IconType m_eCraft_Reward_Icon_Category;  // with neither of the two, the first product's
  int m_nCraft_Reward_Icon_Index = 0;
  kv_SimpleTextInfoType m_Text_Info;
  kv_List<kv_CraftMaterialType, 5> m_vecCraft_Material;
  kv_List<kv_CraftRewardType, 4> m_vecCraft_Reward;
  kv_List<kv_CraftRewardHideType, 4> m_vecCraft_Reward_Hide;  // the product in that place shows covered
};

struct kv_CraftWrapCIDType {
  CraftCID m_cidCraftCID;
};
// Several rows may open the same recipe. The last one names it to the server.
struct kv_CraftOpenInfoType {
  CraftOpenCID m_cidKey;
  BuildingLevelCID m_cidBuildingLevel_CID;
  QuestCID m_cidQuest_CID;
  int m_nPC_Level = 0;
  kv_List<kv_CraftWrapCIDType, 10> m_vecCraft_CID;
};

namespace kv_DataFactory {

const kv_Table<kv_CraftInfoType>& CraftInfo();
const kv_Table<kv_CraftOpenInfoType>& CraftOpenInfo();

}  // namespace kv_DataFactory
