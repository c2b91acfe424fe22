#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/fellow_records.h"

// The player's dragon: its form in a fight, its growth, and the great dragon of multiplayer missions.

struct CPacket_DRAGON_FORM_REQ {
  static constexpr kv_MessageId ID = toServer(99);
};

// A refusal. A change that is accepted shows by its notice alone.
struct CPacket_DRAGON_FORM_RES {
  static constexpr kv_MessageId ID = toClient(165);
  int m_sErrorCode = 0;
  std::uint32_t m_UserUID = 0;
  DragonFormCID m_DragonCID;
};

struct CPacket_DRAGON_FORM_NOTIFY {
  static constexpr kv_MessageId ID = toClient(166);
  std::uint32_t m_UserUID = 0;
  DragonFormCID m_DragonCID;
  int m_sLimitSecTime = 0;  // from the virtual server milliseconds, and more than 16 bits
};

// Feeds fellows to the dragon.
struct CPacket_DRAGON_LEVEL_UP_REQ {
  static constexpr kv_MessageId ID = toServer(100);
  kv_List<CFellowUIDData> m_MaterialFellowUIDVec;
};

struct CPacket_DRAGON_LEVEL_UP_RES {
  static constexpr kv_MessageId ID = toClient(168);
  int m_sErrorCode = 0;
  int m_sTier = 0;
  int m_sLevel = 0;
  int m_nExp = 0;
  bool m_bbBonusExp = false;
};

struct CPacket_DRAGON_TIER_UPGRADE_REQ {
  static constexpr kv_MessageId ID = toServer(101);
};

struct CPacket_DRAGON_TIER_UPGRADE_RES {
  static constexpr kv_MessageId ID = toClient(169);
  int m_sErrorCode = 0;
  int m_sTier = 0;
};

// Which great dragon can be summoned, or 0. A rune of 2 is filled.
struct CPacket_SUMMON_DRAGON_INFO_NOTIFY {
  static constexpr kv_MessageId ID = toClient(170);
  SummonDragonCID m_SummonDragonCID;
  int m_sRuneA = 0;
  int m_sRuneB = 0;
  int m_sRuneC = 0;
};

struct CPacket_SUMMON_DRAGON_REQ {
  static constexpr kv_MessageId ID = toServer(102);
  int m_sStatus = 0;  // 1 summons, 2 says that the scene has played
};

struct CPacket_SUMMON_DRAGON_RES {
  static constexpr kv_MessageId ID = toClient(172);
  int m_sErrorCode = 0;
};

struct CPacket_SUMMON_DRAGON_NOTIFY {
  static constexpr kv_MessageId ID = toClient(171);
  int m_sStatus = 0;  // 2 starts the scene
};
