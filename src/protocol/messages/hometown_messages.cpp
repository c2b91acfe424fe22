#include "protocol/messages/hometown_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_HometownMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_HOMETOWN_COMMAND_REQ>(),
      kv_DescribeMessage<CPacket_HOMETOWN_COMMAND_RES>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_SET_REQ>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_SET_RES>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_MOVE_REQ>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_MOVE_RES>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_WITHDRAW_REQ>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_DELETE_REQ>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADORNMENT_DELETE_RES>(),
      kv_DescribeMessage<CPacket_HOMETOWN_LEVELUP_NOTIFY>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADD_BUILDING_NOTIFY>(),
      kv_DescribeMessage<CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY>(),
      kv_DescribeMessage<CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY>(),
      kv_DescribeMessage<CPacket_NPC_ADD_NOTIFY>(),
      kv_DescribeMessage<CPacket_HOMETOWN_ADD_NPC_NOTIFY>(),
      kv_DescribeMessage<CPacket_HOMETOWN_DELETE_NPC_NOTIFY>(),
  };
  return messages;
}
