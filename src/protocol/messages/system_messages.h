#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/player_records.h"

// What belongs to the connection and to no feature: heartbeat, date, the operators' words, options.

// Has no answer.
struct CPacket_HEARTBEAT_REQ {
  static constexpr kv_MessageId ID = toServer(21);
  std::uint32_t m_dwTick = 0;  // nobody sets it
};

struct CPacket_CURRENT_DATE_REQ {
  static constexpr kv_MessageId ID = toServer(140);
};

struct CPacket_CURRENT_DATE_RES {
  static constexpr kv_MessageId ID = toClient(222);
  int m_ncurretDate = 0;  // seconds since 1970 UTC
};

// A chat line that begins with "/", whole.
struct CPacket_BUILDER_COMMAND_REQ {
  static constexpr kv_MessageId ID = toServer(114);
  std::string m_wstrCommand;
};

// Why the server is about to close the connection.
struct CPacket_DISCONNECT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(84);
  int m_sErrorCode = 0;
};

struct CPacket_EMERGENCY_NOTIFY {
  static constexpr kv_MessageId ID = toClient(176);
  std::string m_wstrMessage;
};

// The categories that have changed.
struct CPacket_SOUND_OPTION_CHANGE_REQ {
  static constexpr kv_MessageId ID = toServer(113);
  kv_List<CSoundOptionData> m_SoundOptionListVec;
};

struct CPacket_SOUND_OPTION_CHANGE_RES {
  static constexpr kv_MessageId ID = toClient(187);
  int m_sErrorCode = 0;
};
