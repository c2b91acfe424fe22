#include "protocol/messages/friend_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_FriendMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_FRIEND_INFO_REQ>(),
      kv_DescribeMessage<CPacket_FRIEND_INFO_RES>(),
      kv_DescribeMessage<CPacket_FRIEND_NOTICE_REQ>(),
      kv_DescribeMessage<CPacket_FRIEND_NOTICE_RES>(),
      kv_DescribeMessage<CPacket_FRIEND_CONTACT_REQ>(),
      kv_DescribeMessage<CPacket_FRIEND_CONTACT_RES>(),
      kv_DescribeMessage<CPacket_FRIEND_CONTACT_CONFIRM_REQ>(),
      kv_DescribeMessage<CPacket_FRIEND_CONTACT_CONFIRM_RES>(),
      kv_DescribeMessage<CPacket_FRIEND_REMOVE_REQ>(),
      kv_DescribeMessage<CPacket_FRIEND_REMOVE_RES>(),
      kv_DescribeMessage<CPacket_MY_FRIEND_CODE_INFO_REQ>(),
      kv_DescribeMessage<CPacket_MY_FRIEND_CODE_INFO_RES>(),
      kv_DescribeMessage<CPacket_FRIEND_CODE_SEARCH_REQ>(),
      kv_DescribeMessage<CPacket_FRIEND_CODE_SEARCH_RES>(),
      kv_DescribeMessage<CPacket_REGISTER_FRIEND_CODE_REQ>(),
      kv_DescribeMessage<CPacket_REGISTER_FRIEND_CODE_RES>(),
      kv_DescribeMessage<CPacket_FRIEND_CODE_VALIDATION_REQ>(),
      kv_DescribeMessage<CPacket_FRIEND_CODE_VALIDATION_RES>(),
      kv_DescribeMessage<CPacket_OTHER_USER_INFO_REQ>(),
      kv_DescribeMessage<CPacket_OTHER_USER_INFO_RES>(),
      kv_DescribeMessage<CPacket_OTHER_USER_INFO_LIST_REQ>(),
      kv_DescribeMessage<CPacket_OTHER_USER_INFO_LIST_RES>(),
      kv_DescribeMessage<CPacket_USER_COMMENT_UPDATE_REQ>(),
      kv_DescribeMessage<CPacket_USER_COMMENT_UPDATE_RES>(),
  };
  return messages;
}
