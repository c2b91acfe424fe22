/*
 * Gathers the descriptions of the messages of a mission's run into one table, from the ways home
 * and to the metropolis through start, portals and finish to giving up. The single-player and V3
 * variants are types of their own with separate ids, so each needs its own entry.
 */
#include "protocol/messages/mission_messages.h"

#include "protocol/messages/describe.h"

// The list goes by topic, not by number: finishing a single run is toServer(58), yet it stands
// after the portals with 66 to 68.
kv_MessageArea kv_MissionMessages() {
  // constexpr makes the compiler work out each description, so one that can't be computed at
  // compile time stops the build.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_GOTO_HOMETOWN_REQ>(),
      kv_DescribeMessage<CPacket_GOTO_HOMETOWN_RES>(),
      kv_DescribeMessage<CPacket_GOTO_METROPOLIS_REQ>(),
      kv_DescribeMessage<CPacket_GOTO_METROPOLIS_RES>(),
      kv_DescribeMessage<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>(),
      kv_DescribeMessage<CPacket_CHECK_REQUIRE_MISSION_EX_RES>(),
      kv_DescribeMessage<CPacket_CREATE_MISSION_SINGLE_REQ>(),
      kv_DescribeMessage<CPacket_CREATE_MISSION_SINGLE_RES>(),
      kv_DescribeMessage<CPacket_MISSION_START_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_START_RES>(),
      kv_DescribeMessage<CPacket_MISSION_STATE_NOTIFY>(),
      kv_DescribeMessage<CPacket_MISSION_EVENT_NOTIFY>(),
      kv_DescribeMessage<CPacket_DISPLAY_BUBBLETEXT__NOTIFY>(),
      kv_DescribeMessage<CPacket_MISSION_PORTAL_PREPARE_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_PORTAL_PREPARE_RES>(),
      kv_DescribeMessage<CPacket_MISSION_PORTAL_EX_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_PORTAL_EX_RES>(),
      kv_DescribeMessage<CPacket_MISSION_PORTAL_V3_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_PORTAL_V3_RES>(),
      kv_DescribeMessage<CPacket_FINISH_MISSION_SINGLE_REQ>(),
      kv_DescribeMessage<CPacket_FINISH_MISSION_SINGLE_RES>(),
      kv_DescribeMessage<CPacket_FINISH_MISSION_V3_REQ>(),
      kv_DescribeMessage<CPacket_FINISH_MISSION_V3_RES>(),
      kv_DescribeMessage<CPacket_MISSION_REWARD_UNLOCK_SLOT_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_REWARD_UNLOCK_SLOT_RES>(),
      kv_DescribeMessage<CPacket_MISSION_RETIRE_REQ>(),
      kv_DescribeMessage<CPacket_MISSION_RETIRE_RES>(),
      kv_DescribeMessage<CPacket_VS_MISSION_RETIRE_REQ>(),
      kv_DescribeMessage<CPacket_VS_MISSION_RETIRE_RES>(),
  };
  return messages;
}
