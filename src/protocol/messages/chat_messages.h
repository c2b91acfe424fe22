#pragma once

#include "data/record.h"
#include "protocol/message_id.h"

// Chat lines and whispers.

struct CPacket_CHAT_MESSAGE_REQ {
  static constexpr kv_MessageId ID = toServer(14);
  std::string m_wstrMessage;
};

// A line of anybody on the map. Under the names "$COMMANDER$" and "$SITUATION$" it is a command to the speech bubbles.
struct CPacket_CHAT_MESSAGE_RES {
  static constexpr kv_MessageId ID = toClient(15);
  int m_sErrorCode = 0;
  std::uint32_t m_UserUID = 0;
  std::string m_wstrNickName;
  std::string m_wstrMessage;
};

struct CPacket_WHISPER_MESSAGE_REQ {
  static constexpr kv_MessageId ID = toServer(98);
  std::string m_wstrRecieverName;
  std::string m_wstrMessage;
};

struct CPacket_WHISPER_MESSAGE_RES {
  static constexpr kv_MessageId ID = toClient(163);
  int m_sErrorCode = 0;
};

struct CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(164);
  std::string m_wstrSenderName;
  std::string m_wstrMessage;
};

struct CPacket_SYSTEM_MESSAGE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(14);
  std::string m_wstrMessage;
};
