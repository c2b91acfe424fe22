#pragma once

#include "data/enums/world_types.h"
#include "data/record.h"
#include "data/tables/shared_records.h"

// The world map: its picture in tiles, and the spots on it with what they offer.

// An event of the server may be what offers it; 0 is none.
struct kv_LinkedMissionType {
  MissionCID m_cidMission;
  int m_nTempEventDBID = 0;
};
struct kv_LinkedFishingPlaceType {
  FishingPlaceCID m_cidFishingPlace;
  int m_nTempEventDBID = 0;
};

// A condition's text is a level, or the name of a quest or mission. A spot whose first one is None never shows.
struct kv_WorldmapSpotInfoType {
  static constexpr int EVENTS = 1, LEGENDS = 16;  // whose missions come with the server's events

  WorldmapSpotCID m_cidKey;
  MissionConditionType m_eOpenConditionTypeA;
  std::string m_OpenConditionA = "None";
  MissionConditionType m_eOpenConditionTypeB;
  std::string m_OpenConditionB = "None";
  MissionConditionType m_eCloseConditionTypeA;
  std::string m_CloseConditionA = "None";
  MissionConditionType m_eCloseConditionTypeB;
  std::string m_CloseConditionB = "None";
  int m_nSpotPos_X = 0, m_nSpotPos_Y = 0;
  int m_nStageTID = 0;
  kv_SimpleTextInfoType m_Text_Info;
  kv_ModelResourceType m_Resource_Info;
  kv_List<kv_LinkedMissionType, 20> m_vecLinked_Mission;
  kv_LinkedFishingPlaceType m_Linked_FishingPlace;
};

struct kv_WorldmapUIResourceType {
  std::string m_Resource_ImgFile = "None";
};
struct kv_WorldmapUIInfoType {
  static constexpr int ROW = 1;  // the map that is shown
  WorldmapUICID m_cidKey;
  kv_List<kv_WorldmapUIResourceType, 8> m_vecResourceInfo;
};

namespace kv_DataFactory {

const kv_Table<kv_WorldmapSpotInfoType>& WorldmapSpotInfo();
const kv_Table<kv_WorldmapUIInfoType>& WorldmapUIInfo();

}  // namespace kv_DataFactory
