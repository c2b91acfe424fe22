/*
 * Gathers the descriptions of the skill and revival messages into one table for the caller. The
 * IDs stand in the message structs, so an entry's place here sets no number. A struct that is
 * declared but not listed is absent from the result.
 */
#include "protocol/messages/skill_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_SkillMessages() {
  // Being constexpr, the table is worked out at compile time: a type that cannot be described
  // there stops the build.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_SKILL_BEGIN_REQ>(),          kv_DescribeMessage<CPacket_SKILL_BEGIN_RES>(),
      kv_DescribeMessage<CPacket_FELLOW_SKILL_BEGIN_REQ>(),   kv_DescribeMessage<CPacket_FELLOW_SKILL_BEGIN_RES>(),
      kv_DescribeMessage<CPacket_FRIEND_SKILL_BEGIN_REQ>(),   kv_DescribeMessage<CPacket_FRIEND_SKILL_BEGIN_RES>(),
      kv_DescribeMessage<CPacket_SKILL_BEGIN_NOTIFY>(),       kv_DescribeMessage<CPacket_SKILL_LAUNCH_NOTIFY>(),
      kv_DescribeMessage<CPacket_SKILL_PUMP_NOTIFY>(),        kv_DescribeMessage<CPacket_SKILL_END_NOTIFY>(),
      kv_DescribeMessage<CPacket_SKILL_CANCEL_REQ>(),         kv_DescribeMessage<CPacket_SKILL_CANCEL_NOTIFY>(),
      kv_DescribeMessage<CPacket_SKILL_INACTIVATE_NOTIFY>(),  kv_DescribeMessage<CPacket_SKILL_CONNECT_NOTIFY>(),
      kv_DescribeMessage<CPacket_SKILL_OVER_KILL_NOTIFY>(),   kv_DescribeMessage<CPacket_STATE_EFFECT>(),
      kv_DescribeMessage<CPacket_ACTOR_IMMUNE_NOTIFY>(),      kv_DescribeMessage<CPacket_RESURRECTION_SIGN_REQ>(),
      kv_DescribeMessage<CPacket_RESURRECTION_SIGN_RES>(),    kv_DescribeMessage<CPacket_RESURRECTION_SIGN_NOTIFY>(),
      kv_DescribeMessage<CPacket_RESURRECTION_CAST_REQ>(),    kv_DescribeMessage<CPacket_RESURRECTION_CAST_RES>(),
      kv_DescribeMessage<CPacket_RESURRECTION_CAST_NOTIFY>(),
  };
  // The array is static, so it outlives the call and the result may go on referring to it.
  return messages;
}
