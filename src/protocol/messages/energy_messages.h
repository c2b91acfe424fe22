#pragma once

#include "protocol/message_id.h"

// The player's energy, which missions cost.

struct CPacket_ENERGY_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(11);
};

struct CPacket_ENERGY_INFO_RES {
  static constexpr kv_MessageId ID = toClient(11);
  int m_sErrorCode = 0;
  int m_nCoolTime = 0;
  int m_nCurrentValue = 0;
  int m_nMaxValue = 0;    // the most that time recharges
  int m_nRemainTime = 0;  // seconds to the next step
};

// A step of the recharge is due.
struct CPacket_CHANGE_ENERGY_REQ {
  static constexpr kv_MessageId ID = toServer(53);
  int m_nChangeValue = 0;
};

struct CPacket_CHANGE_ENERGY_RES {
  static constexpr kv_MessageId ID = toClient(102);
  int m_sErrorCode = 0;
  int m_nCurrentValue = 0;
  int m_nRemainTime = 0;
};

struct CPacket_RECOVER_ENERGY_REQ {
  static constexpr kv_MessageId ID = toServer(54);
  int m_sCostType = 1;  // 1 premium currency, 2 money
  int m_nCostValue = 0;
};

struct CPacket_RECOVER_ENERGY_RES {
  static constexpr kv_MessageId ID = toClient(103);
  int m_sErrorCode = 0;
};
