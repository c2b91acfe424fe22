#include "protocol/messages/login_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_LoginMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_VERSION_REQ>(),
      kv_DescribeMessage<CPacket_VERSION_RES>(),
      kv_DescribeMessage<CPacket_LOGIN_REQ>(),
      kv_DescribeMessage<CPacket_LOGIN_RES>(),
      kv_DescribeMessage<CPacket_LOGIN_CHECK_REQ>(),
      kv_DescribeMessage<CPacket_LOGIN_CHECK_RES>(),
      kv_DescribeMessage<CPacket_LOGOUT_REQ>(),
      kv_DescribeMessage<CPacket_CHECK_CHARACTER_NAME_REQ>(),
      kv_DescribeMessage<CPacket_CHECK_CHARACTER_NAME_RES>(),
      kv_DescribeMessage<CPacket_CHARACTER_MAKING_REQ>(),
      kv_DescribeMessage<CPacket_CHARACTER_MAKING_RES>(),
      kv_DescribeMessage<CPacket_USER_INFO_REQ>(),
      kv_DescribeMessage<CPacket_USER_INFO_RES>(),
      kv_DescribeMessage<CPacket_HOMETOWN_INFO_REQ>(),
      kv_DescribeMessage<CPacket_HOMETOWN_INFO_RES>(),
      kv_DescribeMessage<CPacket_QUEST_INFO_REQ>(),
      kv_DescribeMessage<CPacket_QUEST_INFO_RES>(),
      kv_DescribeMessage<CPacket_FELLOW_INFO_REQ>(),
      kv_DescribeMessage<CPacket_FELLOW_INFO_RES>(),
      kv_DescribeMessage<CPacket_ITEM_LIST_REQ>(),
      kv_DescribeMessage<CPacket_ITEM_LIST_RES>(),
      kv_DescribeMessage<CPacket_MISSION_HISTORY_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_HISTORY_RES>(),
      kv_DescribeMessage<CPacket_PC_PREV_CLASS_INFO_REQ>(),
      kv_DescribeMessage<CPacket_PC_PREV_CLASS_INFO_RES>(),
      kv_DescribeMessage<CPacket_INFORMATION_INFO_REQ>(),
      kv_DescribeMessage<CPacket_INFORMATION_INFO_RES>(),
      kv_DescribeMessage<CPacket_INFORMATION_COMPLETE_REQ>(),
      kv_DescribeMessage<CPacket_INFORMATION_COMPLETE_RES>(),
      kv_DescribeMessage<CPacket_LOADING_COMPLETE_REQ>(),
      kv_DescribeMessage<CPacket_LOADING_COMPLETE_RES>(),
      kv_DescribeMessage<CPacket_DAILY_LOGIN_REWARD_NOTIFY>(),
      kv_DescribeMessage<CPacket_GAME_EVENT_NOTIFY>(),
      kv_DescribeMessage<CPacket_GAME_BANNER_NOTIFY>(),
  };
  return messages;
}
