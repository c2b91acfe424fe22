#pragma once

#include "base/maths/geometry.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/hometown_records.h"

// Building and decorating in the home town, and who lives there.

// Commands for a building: 1 places m_ObjectCID at m_vPos, 2 stops its construction, 3 finishes it at once for m_nCash,
// 5 removes it, 6 moves it to m_vPos. For a decoration: 8 returns it to the warehouse, 9 deletes it, 10 moves it.
struct CPacket_HOMETOWN_COMMAND_REQ {
  static constexpr kv_MessageId ID = toServer(36);
  int m_sCommand = 0;
  BuildingLevelCID m_ObjectCID;
  std::uint32_t m_ObjectUID = 0;  // an m_PropUID
  kv_Point m_vPos;
  int m_nBrem = 0;
  int m_nCash = 0;
  kv_List<CHometownItemData> m_ItemListVec;
};

struct CPacket_HOMETOWN_COMMAND_RES {
  static constexpr kv_MessageId ID = toClient(70);
  int m_sErrorCode = 0;
};

struct CPacket_HOMETOWN_ADORNMENT_SET_REQ {
  static constexpr kv_MessageId ID = toServer(37);
  ItemCID m_AdornmentCID;
  kv_Point m_vPos;
};

struct CPacket_HOMETOWN_ADORNMENT_SET_RES {
  static constexpr kv_MessageId ID = toClient(93);
  int m_sErrorCode = 0;
  CHometownAdornmentData m_AdornmentData;  // the new one
};

struct CPacket_HOMETOWN_ADORNMENT_MOVE_REQ {
  static constexpr kv_MessageId ID = toServer(40);
  std::uint32_t m_AdornmentUID = 0;
  kv_Point m_vPos;
};

struct CPacket_HOMETOWN_ADORNMENT_MOVE_RES {
  static constexpr kv_MessageId ID = toClient(96);
  int m_sErrorCode = 0;
  std::uint32_t m_AdornmentUID = 0;
  kv_Point m_vPos;
};

struct CPacket_HOMETOWN_ADORNMENT_WITHDRAW_REQ {
  static constexpr kv_MessageId ID = toServer(38);
  std::uint32_t m_AdornmentUID = 0;
};

struct CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES {
  static constexpr kv_MessageId ID = toClient(94);
  int m_sErrorCode = 0;
  std::uint32_t m_AdornmentUID = 0;
};

struct CPacket_HOMETOWN_ADORNMENT_DELETE_REQ {
  static constexpr kv_MessageId ID = toServer(39);
  std::uint32_t m_AdornmentUID = 0;
};

struct CPacket_HOMETOWN_ADORNMENT_DELETE_RES {
  static constexpr kv_MessageId ID = toClient(95);
  int m_sErrorCode = 0;
  std::uint32_t m_AdornmentUID = 0;
};

struct CPacket_HOMETOWN_LEVELUP_NOTIFY {
  static constexpr kv_MessageId ID = toClient(87);
  int m_nHometownLevel = 0;
};

// The building has the uid of kv_NextBuildingUid.
struct CPacket_HOMETOWN_ADD_BUILDING_NOTIFY {
  static constexpr kv_MessageId ID = toClient(88);
  BuildingCID m_BuildingCID;
  BuildingLevelCID m_BuildingLevelCID;
};

struct CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY {
  static constexpr kv_MessageId ID = toClient(90);
  CHometownBuildingData m_BuildingData;
};

struct CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY {
  static constexpr kv_MessageId ID = toClient(89);
  std::uint32_t m_BuildingUID = 0;  // an m_PropUID
};

struct CPacket_NPC_ADD_NOTIFY {
  static constexpr kv_MessageId ID = toClient(71);
  CHometownNPCData m_NPCData;
};

struct CPacket_HOMETOWN_ADD_NPC_NOTIFY {
  static constexpr kv_MessageId ID = toClient(91);
  CHometownNPCData m_NPCData;
};

struct CPacket_HOMETOWN_DELETE_NPC_NOTIFY {
  static constexpr kv_MessageId ID = toClient(92);
  NPCCID m_NPCCID;
};
