#include "protocol/messages/guild_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_GuildMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_GUILD_CHECK_NAME_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_CHECK_NAME_RES>(),
      kv_DescribeMessage<CPacket_GUILD_MAKE_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_MAKE_RES>(),
      kv_DescribeMessage<CPacket_GUILD_BREAK_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_BREAK_RES>(),
      kv_DescribeMessage<CPacket_GUILD_INFO_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_INFO_RES>(),
      kv_DescribeMessage<CPacket_GUILD_SET_MESSAGE_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_SET_MESSAGE_RES>(),
      kv_DescribeMessage<CPacket_GUILD_MEMBER_LIST_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_MEMBER_LIST_RES>(),
      kv_DescribeMessage<CPacket_GUILD_SET_MEMBER_LEVEL_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_SET_MEMBER_LEVEL_RES>(),
      kv_DescribeMessage<CPacket_GUILD_CHECK_INVITE_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_CHECK_INVITE_RES>(),
      kv_DescribeMessage<CPacket_GUILD_INVITE_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_INVITE_RES>(),
      kv_DescribeMessage<CPacket_GUILD_INVITE_NOTIFY>(),
      kv_DescribeMessage<CPacket_GUILD_INVITE_RESPONSE_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_INVITE_RESPONSE_RES>(),
      kv_DescribeMessage<CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY>(),
      kv_DescribeMessage<CPacket_GUILD_LEAVE_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_LEAVE_RES>(),
      kv_DescribeMessage<CPacket_GUILD_KICK_GUILD_MEMBER_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_KICK_GUILD_MEMBER_RES>(),
      kv_DescribeMessage<CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY>(),
      kv_DescribeMessage<CPacket_GUILD_CHAT_REQ>(),
      kv_DescribeMessage<CPacket_GUILD_CHAT_RES>(),
      kv_DescribeMessage<CPacket_GUILD_CHAT_NOTIFY>(),
  };
  return messages;
}
