/*
 * Gathers the descriptions of the messages on quests, achievements, NPC interactions and story
 * scenes into one constant table, which kv_QuestMessages returns. Requests stand before their
 * answers, and the notices, which have no request, follow the pairs of their topic.
 */
#include "protocol/messages/quest_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_QuestMessages() {
  // The length comes from the entries themselves, so adding one needs no count to be changed.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_START_QUEST_REQ>(),
      kv_DescribeMessage<CPacket_START_QUEST_RES>(),
      kv_DescribeMessage<CPacket_COMPLETE_QUEST_REQ>(),
      kv_DescribeMessage<CPacket_COMPLETE_QUEST_RES>(),
      kv_DescribeMessage<CPacket_UPDATE_QUEST_STATUS_NOTIFY>(),
      kv_DescribeMessage<CPacket_UPDATE_QUEST_ACTION_NOTIFY>(),
      kv_DescribeMessage<CPacket_UPDATE_QUEST_DELETE_NOTIFY>(),
      kv_DescribeMessage<CPacket_ACHIEVEMENT_INFO_REQ>(),
      kv_DescribeMessage<CPacket_ACHIEVEMENT_INFO_RES>(),
      kv_DescribeMessage<CPacket_ACHIEVEMENT_ACHIEVED_REQ>(),
      kv_DescribeMessage<CPacket_ACHIEVEMENT_ACHIEVED_RES>(),
      kv_DescribeMessage<CPacket_ACHIEVEMENT_OPEN_NOTIFY>(),
      kv_DescribeMessage<CPacket_ACHIEVEMENT_UPDATE_NOTIFY>(),
      kv_DescribeMessage<CPacket_ACHIEVEMENT_DELETE_NOTIFY>(),
      kv_DescribeMessage<CPacket_NPC_INTERACTION_INFO_REQ>(),
      kv_DescribeMessage<CPacket_NPC_INTERACTION_INFO_RES>(),
      kv_DescribeMessage<CPacket_ADD_NPC_INTERACTION_REQ>(),
      kv_DescribeMessage<CPacket_ADD_NPC_INTERACTION_RES>(),
      kv_DescribeMessage<CPacket_COMPLETE_STORY_SCENE_REQ>(),
      kv_DescribeMessage<CPacket_COMPLETE_STORY_SCENE_RES>(),
  };
  // The array is static, so a reference to it outlives this call.
  return messages;
}
