#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/fishing_records.h"

// Fishing. Sizes are millimetres.

struct CPacket_FISHING_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(120);
};

struct CPacket_FISHING_INFO_RES {
  static constexpr kv_MessageId ID = toClient(197);
  int m_sErrorCode = 0;
  kv_List<CFishData> m_FishDataVec;
};

struct CPacket_FISHING_UPDATE_FISH_NOTIFY {
  static constexpr kv_MessageId ID = toClient(203);
  CFishData m_FishData;
};

// Asks for the largest catch on the whole server.
struct CPacket_FISHING_FISH_BEST_RECORD_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(121);
  FishCID m_FishCID;
};

struct CPacket_FISHING_FISH_BEST_RECORD_INFO_RES {
  static constexpr kv_MessageId ID = toClient(198);
  int m_sErrorCode = 0;
  FishCID m_FishCID;
  std::string m_wstrBestRecordUserName;
  int m_nBestFishSize = 0;
};

struct CPacket_FISHING_PLACE_CHECK_REQUIRE_REQ {
  static constexpr kv_MessageId ID = toServer(122);
  FishingPlaceCID m_FishingPlaceCID;
};

struct CPacket_FISHING_PLACE_CHECK_REQUIRE_RES {
  static constexpr kv_MessageId ID = toClient(199);
  int m_sErrorCode = 0;
  FishingPlaceCID m_FishingPlaceCID;
};

struct CPacket_FISHING_CASTING_REQ {
  static constexpr kv_MessageId ID = toServer(123);
  enum : int { PERFECT = 1, GOOD, MISS };
  int m_sCastingResultType = 0;
  int m_sWaterDepth = 0;
};

struct CPacket_FISHING_CASTING_RES {
  static constexpr kv_MessageId ID = toClient(200);
  int m_sErrorCode = 0;
  FishCID m_FishCID;  // 0: none bites
  int m_nFishSize = 0;
};

struct CPacket_FISHING_CATCH_FISH_REQ {
  static constexpr kv_MessageId ID = toServer(124);
  bool m_bIsCaught = false;
};

struct CPacket_FISHING_CATCH_FISH_RES {
  static constexpr kv_MessageId ID = toClient(201);
  int m_sErrorCode = 0;
  FishCID m_FishCID;  // 0: it was lost
  int m_nFishSize = 0;
  int m_nFishingExp = 0;  // gained by it
};

struct CPacket_FISHING_CHANGE_LURE_REQ {
  static constexpr kv_MessageId ID = toServer(125);
  ItemCID m_ItemCID;
};

struct CPacket_FISHING_CHANGE_LURE_RES {
  static constexpr kv_MessageId ID = toClient(202);
  int m_sErrorCode = 0;
  FishingLureCID m_LureCID;
};
