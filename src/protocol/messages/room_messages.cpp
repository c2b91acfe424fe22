/*
 * Gathers the descriptions of the waiting room messages into one table, from creating a room and
 * inviting guests to the ready check and the vote on another run.
 */
#include "protocol/messages/room_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_RoomMessages() {
  // The ending of a name does not settle the direction, only the struct's ID does:
  // CPacket_INVITE_GUEST_CONFIRM_REQ is toClient(119) and its RES is toServer(63). The requests
  // for matching and for the ready check have a NOTIFY beside them where others have a RES.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_CREATE_MISSION_V3_REQ>(),
      kv_DescribeMessage<CPacket_CREATE_MISSION_V3_RES>(),
      kv_DescribeMessage<CPacket_INVITE_GUEST_CONFIRM_REQ>(),
      kv_DescribeMessage<CPacket_INVITE_GUEST_CONFIRM_RES>(),
      kv_DescribeMessage<CPacket_HOST_RCV_INVITE_RESULT_RES>(),
      kv_DescribeMessage<CPacket_MISSION_JOIN_V3_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_JOIN_V3_RES>(),
      kv_DescribeMessage<CPacket_WAITINGROOM_USER_ENTER_NOTIFY>(),
      kv_DescribeMessage<CPacket_WAITINGROOM_USER_EXIT_NOTIFY>(),
      kv_DescribeMessage<CPacket_MISSION_WAITINGROOM_EXIT_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_WAITINGROOM_EXIT_RES>(),
      kv_DescribeMessage<CPacket_MISSION_CHANGE_MATCHING_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_CHANGE_MATCHING_NOTIFY>(),
      kv_DescribeMessage<CPacket_MISSION_READY_CHECK_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_READY_CHECK_NOTIFY>(),
      kv_DescribeMessage<CPacket_MISSION_ROOM_MEMBER_LIST_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_ROOM_MEMBER_LIST_RES>(),
      kv_DescribeMessage<CPacket_MISSION_CONSECUTIVE_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_CONSECUTIVE_RES>(),
      kv_DescribeMessage<CPacket_MISSION_CONSECUTIVE_NOTIFY>(),
  };
  return messages;
}
