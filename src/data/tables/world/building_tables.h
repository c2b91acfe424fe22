#pragma once

#include "data/enums/item_types.h"
#include "data/enums/world_types.h"
#include "data/record.h"
#include "data/tables/shared_records.h"

// The towns: buildings and how they grow, what else is put up there, and the levels of the home town.

// What opens when a building is used.
KV_ENUM(BuildingFunctionType, None, Craft = 2, Store = 5, Upgrade, Matching, Elevation, Lottery, Guild, Grinding);

// A tab of its store shows the goods or recipes of that category.
struct kv_BuildingIconType {
  CategoryDetailType m_eCategoryType;
  int m_nCategory_NameTID = 0;
};

struct kv_BuildingInfoType {
  BuildingCID m_cidKey;
  int m_nNameTID = 0;
  IconType m_eIconType;
  int m_nIconIndex = 0;
  BuildingFunctionType m_eBuildingFunction;
  BuildPositionType m_eBuildingPosition;
  int m_nDescription_TID = 0;
  bool m_Sharpness_On = false;
  kv_List<kv_BuildingIconType, 5> m_vecBuildingIcon;
};

// kv_BuildTreeCIDListTable finds the row of a building and a level.
struct kv_BuildingLevelInfoType {
  BuildingLevelCID m_cidKey;
  BuildingCID m_cidBuildingCID;
  int m_nBuildingLevel = 0;  // 0 to 9
  int m_nRequire_PCLevel = 0;
  QuestCID m_cidRequire_QuestCID;
  bool m_Deactivate = false;
  int m_nStorage_AddSlot = 0;
  NPCCID m_cidNPC_CID;  // works there, and must live in the town before
  PropCID m_cidResourceProp_Top, m_cidResourceProp_Bottom;
  int m_nNPC_Position_X = 0, m_nNPC_Position_Y = 0;  // from the NPC to the building
  int m_nBuilding_Position_X = 0, m_nBuilding_Position_Y = 0;
};

struct kv_HometownLevelInfoType {
  int m_cidKey = 0;
  int m_nRequire_PCLevel = 0;
  QuestCID m_cidRequire_QuestCID;
  int m_nTitle_TID = 0, m_nDesc_TID = 0;
  int m_nAdornment_Max = 0;  // how many decorations there may be
};

struct kv_PropInfoType {
  PropCID m_cidKey;
  PropType m_eProp_Type;
  BuildingLevelCID m_cidBuildingLevelCID;
  ItemCID m_cidItemChangeCID;  // as which a decoration lies in the bag; without one, the item that names this prop
  int m_nUse_Energy = 0, m_nTransport_Costs = 0;
  SkillCID m_cidInstant_Effect;
  std::string m_Filter, m_Prop_Resource;
  int m_nProp_Icon = 0;
  kv_SimpleTextInfoType m_Text_Info;
};

namespace kv_DataFactory {

const kv_Table<kv_PropInfoType>& Prop();
const kv_Table<kv_BuildingInfoType>& BuildingInfoData();
const kv_Table<kv_BuildingLevelInfoType>& BuildingLevelInfoData();
const kv_Table<kv_HometownLevelInfoType>& HometownLevel();

}  // namespace kv_DataFactory
