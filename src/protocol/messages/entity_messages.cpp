/*
 * Describes for the catalogue the messages by which actors appear, move, fight, drop things,
 * change and go. Each line turns a struct into constant data: its id, its members and the
 * functions that make, copy and destroy it. The catalogue walks the returned list once and sorts
 * the entries by direction and number, so requests and notices can stand here in any order.
 */
#include "protocol/messages/entity_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_EntityMessages() {
  // Messages of the real and of the virtual server share this list. MOVE_FOR_READER_REQ,
  // ATTACK_FOR_READER_REQ and FELLOW_NOTIFY have the numbers 500, 501 and 503 from vs_C2S and
  // vs_S2C, whose MAX gives the size of the catalogue's tables.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_USER_NOTIFY>(),
      kv_DescribeMessage<CPacket_MONSTER_NOTIFY>(),
      kv_DescribeMessage<CPacket_FELLOW_NOTIFY>(),
      kv_DescribeMessage<CPacket_PARTNER_NOTIFY>(),
      kv_DescribeMessage<CPacket_TOTEM_NOTIFY>(),
      kv_DescribeMessage<CPacket_DELETE_OBJECT_NOTIFY>(),
      kv_DescribeMessage<CPacket_REGION_ACTOR_LIST_REQ>(),
      kv_DescribeMessage<CPacket_REGION_ACTOR_LIST_RES>(),
      kv_DescribeMessage<CPacket_MOVE_REQ>(),
      kv_DescribeMessage<CPacket_MOVE_FOR_READER_REQ>(),
      kv_DescribeMessage<CPacket_MOVE_RES>(),
      kv_DescribeMessage<CPacket_MOVE_NOTIFY>(),
      kv_DescribeMessage<CPacket_STOP_MOVE_NOTIFY>(),
      kv_DescribeMessage<CPacket_ATTACK_BEGIN_REQ>(),
      kv_DescribeMessage<CPacket_ATTACK_FOR_READER_REQ>(),
      kv_DescribeMessage<CPacket_ATTACK_BEGIN_RES>(),
      kv_DescribeMessage<CPacket_ATTACK_BEGIN_NOTIFY>(),
      kv_DescribeMessage<CPacket_ATTACK_END_NOTIFY>(),
      kv_DescribeMessage<CPacket_ATTACK_CANCEL_NOTIFY>(),
      kv_DescribeMessage<CPacket_ACTOR_INDICATE_NOTIFY>(),
      kv_DescribeMessage<CPacket_ACTOR_RECOVERY_NOTIFY>(),
      kv_DescribeMessage<CPacket_ALLIANCE_CHANGE_NOTIFY>(),
      kv_DescribeMessage<CPacket_DIE_NOTIFY>(),
      kv_DescribeMessage<CPacket_RESURRECTION_REQ>(),
      kv_DescribeMessage<CPacket_RESURRECTION_NOTIFY>(),
      kv_DescribeMessage<CPacket_REWARDBOX_NOTIFY>(),
      kv_DescribeMessage<CPacket_INSTANCEITEMEX_NOTIFY>(),
      kv_DescribeMessage<CPacket_INSTANCE_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_INSTANCE_ITEM_RES>(),
      kv_DescribeMessage<CPacket_UPDATE_STATUS>(),
      kv_DescribeMessage<CPacket_UPDATE_STATUS_EX>(),
      kv_DescribeMessage<CPacket_SKILL_STATUS_NOTIFY>(),
      kv_DescribeMessage<CPacket_LEVEL_UP>(),
      kv_DescribeMessage<CPacket_PC_CLASS_CHANGE_REQ>(),
      kv_DescribeMessage<CPacket_PC_CLASS_CHANGE_RES>(),
  };
  // The span takes its length from the array, so a new line needs no count changed.
  return messages;
}
