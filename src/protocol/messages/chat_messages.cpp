/*
 * Hands the catalogue the descriptions of the chat, whisper and system lines.
 */
#include "protocol/messages/chat_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_ChatMessages() {
  // CHAT_MESSAGE_REQ and SYSTEM_MESSAGE_NOTIFY both have number 14 and do not clash, because one
  // goes to the server and the other to the client.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_CHAT_MESSAGE_REQ>(),
      kv_DescribeMessage<CPacket_CHAT_MESSAGE_RES>(),
      kv_DescribeMessage<CPacket_WHISPER_MESSAGE_REQ>(),
      kv_DescribeMessage<CPacket_WHISPER_MESSAGE_RES>(),
      kv_DescribeMessage<CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY>(),
      kv_DescribeMessage<CPacket_SYSTEM_MESSAGE_NOTIFY>(),
  };
  return messages;
}
