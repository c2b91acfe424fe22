/*
 * Hands the catalogue the descriptions of the messages about dragon form, growth and summoning.
 */
#include "protocol/messages/dragon_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_DragonMessages() {
  // The array must be static: the returned span only points at it, and the catalogue reads it
  // after this function has ended.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_DRAGON_FORM_REQ>(),         kv_DescribeMessage<CPacket_DRAGON_FORM_RES>(),
      kv_DescribeMessage<CPacket_DRAGON_FORM_NOTIFY>(),      kv_DescribeMessage<CPacket_DRAGON_LEVEL_UP_REQ>(),
      kv_DescribeMessage<CPacket_DRAGON_LEVEL_UP_RES>(),     kv_DescribeMessage<CPacket_DRAGON_TIER_UPGRADE_REQ>(),
      kv_DescribeMessage<CPacket_DRAGON_TIER_UPGRADE_RES>(), kv_DescribeMessage<CPacket_SUMMON_DRAGON_INFO_NOTIFY>(),
      kv_DescribeMessage<CPacket_SUMMON_DRAGON_REQ>(),       kv_DescribeMessage<CPacket_SUMMON_DRAGON_RES>(),
      kv_DescribeMessage<CPacket_SUMMON_DRAGON_NOTIFY>(),
  };
  return messages;
}
