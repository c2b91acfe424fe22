/*
 * Describes for the catalogue the messages about gaining, losing and growing fellows, their slots
 * and formation, and the partner. The descriptions are made at compile time from the structs in
 * the header beside this source. At run time the function only returns a view of them, from which
 * the catalogue copies ids and function pointers and builds the member lists.
 */
#include "protocol/messages/fellow_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_FellowMessages() {
  // A struct declared in the header but absent here still compiles. It shows only at run time,
  // when kv_MessageTypeOf throws for its ID or kv_FindMessageType returns null for its number.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_ADD_FELLOW_RES>(),
      kv_DescribeMessage<CPacket_DEL_FELLOW_RES>(),
      kv_DescribeMessage<CPacket_UPGRADE_FELLOW_SLOT_REQ>(),
      kv_DescribeMessage<CPacket_UPGRADE_FELLOW_SLOT_RES>(),
      kv_DescribeMessage<CPacket_FELLOW_REWARD_NOTIFY>(),
      kv_DescribeMessage<CPacket_FELLOW_BASE_LEVEL_UP_REQ>(),
      kv_DescribeMessage<CPacket_FELLOW_BASE_LEVEL_UP_RES>(),
      kv_DescribeMessage<CPacket_FELLOW_CLASS_LEVEL_UP_REQ>(),
      kv_DescribeMessage<CPacket_FELLOW_CLASS_LEVEL_UP_RES>(),
      kv_DescribeMessage<CPacket_FELLOW_CLASS_UPGRADE_REQ>(),
      kv_DescribeMessage<CPacket_FELLOW_CLASS_UPGRADE_RES>(),
      kv_DescribeMessage<CPacket_FELLOW_GRIND_REQ>(),
      kv_DescribeMessage<CPacket_FELLOW_GRIND_RES>(),
      kv_DescribeMessage<CPacket_ADD_FELLOW_FORMATION_REQ>(),
      kv_DescribeMessage<CPacket_ADD_FELLOW_FORMATION_RES>(),
      kv_DescribeMessage<CPacket_REMOVE_FELLOW_FORMATION_REQ>(),
      kv_DescribeMessage<CPacket_REMOVE_FELLOW_FORMATION_RES>(),
      kv_DescribeMessage<CPacket_REPLACE_FELLOW_FORMATION_REQ>(),
      kv_DescribeMessage<CPacket_REPLACE_FELLOW_FORMATION_RES>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_INFO_REQ>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_INFO_RES>(),
      kv_DescribeMessage<CPacket_SELECT_PARTNER_REQ>(),
      kv_DescribeMessage<CPacket_SELECT_PARTNER_RES>(),
      kv_DescribeMessage<CPacket_SELECT_PARTNER_NOTIFY>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_SHOW_REQ>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_SHOW_RES>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_HIDE_REQ>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_HIDE_RES>(),
      kv_DescribeMessage<CPacket_SWITCH_PARTNER_HIDE_NOTIFY>(),
  };
  // No copy is made: the view stays valid for the whole run because the array is static.
  return messages;
}
