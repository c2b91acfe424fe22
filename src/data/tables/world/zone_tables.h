#pragma once

#include "data/enums/world_types.h"
#include "data/record.h"

// The places that are entered as a whole: battlefields, towns, fishing waters. Each has a few sectors, with a map each,
// and portals between them.

// Belongs to the portal that has the same place in the entity layer of the map.
struct kv_SectorLinkerType {
  int m_nTarget_SectorIndex = 0, m_nTarget_DestinationIndex = 0;
};

struct kv_ZoneSectorExType {
  std::string m_Resource = "None";  // the map
  std::string m_MiniMapResource = "None";
  std::string m_TitleResource = "None";  // in the player's language: qd_LocalizeHelper finds it
  SectorPortalOpenConditionType m_ePortalOpenCondition;
  SectorClearType m_eSectorClearCondition_Type;
  int m_nSectorClearCondition_Value = 0;
  MonsterCID m_cidSectorClearCondition_CID;
  kv_List<kv_SectorLinkerType, 8> m_vecPortalLinker;
};

struct kv_ZoneExInfoType {
  ZoneCID m_cidKey;
  ZoneType m_eType;
  int m_nEnterLimit = 1;
  int m_nStart_SectorIndex = 0, m_nStart_DestinationIndex = 0;
  kv_List<kv_ZoneSectorExType, 4> m_vecZoneSector;
};

struct kv_PortalInfoType {
  PortalCID m_cidKey;
  std::string m_Portal_Resource;
  int m_nPortal_SignTID = 0;
  PortalType m_ePortal_Type;
};

namespace kv_DataFactory {

const kv_Table<kv_ZoneExInfoType>& ZoneEx();
const kv_Table<kv_PortalInfoType>& Portal();

}  // namespace kv_DataFactory
