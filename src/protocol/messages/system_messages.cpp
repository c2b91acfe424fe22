/*
 * Lists the messages of the connection itself, such as heartbeat, date and options, in a
 * compile-time table that it returns.
 */
#include "protocol/messages/system_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_SystemMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_HEARTBEAT_REQ>(),           kv_DescribeMessage<CPacket_CURRENT_DATE_REQ>(),
      kv_DescribeMessage<CPacket_CURRENT_DATE_RES>(),        kv_DescribeMessage<CPacket_BUILDER_COMMAND_REQ>(),
      kv_DescribeMessage<CPacket_DISCONNECT_NOTIFY>(),       kv_DescribeMessage<CPacket_EMERGENCY_NOTIFY>(),
      kv_DescribeMessage<CPacket_SOUND_OPTION_CHANGE_REQ>(), kv_DescribeMessage<CPacket_SOUND_OPTION_CHANGE_RES>(),
  };
  // Static storage keeps the entries alive after the return.
  return messages;
}
