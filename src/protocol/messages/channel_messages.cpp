/*
 * Lists the channel messages as constant descriptions for the catalogue, which reads them once; a
 * message without a line here cannot be looked up.
 */
#include "protocol/messages/channel_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_ChannelMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_CHANNEL_INFO_REQ>(),     kv_DescribeMessage<CPacket_CHANNEL_INFO_RES>(),
      kv_DescribeMessage<CPacket_CHANNEL_CHANGE_REQ>(),   kv_DescribeMessage<CPacket_CHANNEL_CHANGE_RES>(),
      kv_DescribeMessage<CPacket_CHANNEL_ENTER_NOTIFY>(),
  };
  return messages;
}
