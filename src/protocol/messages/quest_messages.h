/*
 * Declares the messages that carry the progress of quests and achievements, and that record
 * finished NPC interactions and story scenes. A request about one subject names it by its CID. The
 * state itself travels in records: by notices for quests, by answers and notices for achievements.
 * The direction is part of an id, so one number can serve both ways: NPC interactions are asked
 * for with toServer(10) and answered with toClient(10).
 */
#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/quest_records.h"

// Quests, achievements, and what the player has seen of the story.

struct CPacket_START_QUEST_REQ {
  static constexpr kv_MessageId ID = toServer(42);
  QuestCID m_QuestCID;
};

// The status itself changes by its notice.
struct CPacket_START_QUEST_RES {
  static constexpr kv_MessageId ID = toClient(74);
  int m_sErrorCode = 0;
  QuestCID m_QuestCID;
};

struct CPacket_COMPLETE_QUEST_REQ {
  static constexpr kv_MessageId ID = toServer(43);
  QuestCID m_QuestCID;
};

struct CPacket_COMPLETE_QUEST_RES {
  static constexpr kv_MessageId ID = toClient(75);
  int m_sErrorCode = 0;
  QuestCID m_QuestCID;
};

// Holds a list, so one notice can report several quests, whereas an achievement notice brings a
// single record.
struct CPacket_UPDATE_QUEST_STATUS_NOTIFY {
  static constexpr kv_MessageId ID = toClient(76);
  kv_List<CQuestData> m_QuestDataVec;
};

struct CPacket_UPDATE_QUEST_ACTION_NOTIFY {
  static constexpr kv_MessageId ID = toClient(77);
  kv_List<CQuestActionData> m_QuestActionDataVec;
};

struct CPacket_UPDATE_QUEST_DELETE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(78);
  // Look at this before m_QuestCID, which has a meaning only while this is false.
  bool m_bbAll = false;  // else only the one
  QuestCID m_QuestCID;
};

struct CPacket_ACHIEVEMENT_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(94);
};

struct CPacket_ACHIEVEMENT_INFO_RES {
  static constexpr kv_MessageId ID = toClient(155);
  int m_sErrorCode = 0;
  kv_List<CAchievementData> m_AchievementDataVec;
};

// Claims one that is ready.
struct CPacket_ACHIEVEMENT_ACHIEVED_REQ {
  static constexpr kv_MessageId ID = toServer(95);
  AchievementCID m_AchievementCID;
};

// Brings the achievement's record along with the code, unlike CPacket_COMPLETE_QUEST_RES, which
// only repeats the CID.
struct CPacket_ACHIEVEMENT_ACHIEVED_RES {
  static constexpr kv_MessageId ID = toClient(156);
  int m_sErrorCode = 0;
  CAchievementData m_AchievementData;
};

struct CPacket_ACHIEVEMENT_OPEN_NOTIFY {
  static constexpr kv_MessageId ID = toClient(157);
  CAchievementData m_AchievementData;
};

struct CPacket_ACHIEVEMENT_UPDATE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(158);
  CAchievementData m_AchievementData;
};

struct CPacket_ACHIEVEMENT_DELETE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(159);
  bool m_bbAll = false;  // else only the one
  AchievementCID m_AchievementCID;
};

struct CPacket_NPC_INTERACTION_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(10);
};

struct CPacket_NPC_INTERACTION_INFO_RES {
  static constexpr kv_MessageId ID = toClient(10);
  int m_sErrorCode = 0;
  kv_List<CNPCInteractionData> m_InteractionDataVec;
};

// An interaction that plays only once is over.
struct CPacket_ADD_NPC_INTERACTION_REQ {
  static constexpr kv_MessageId ID = toServer(47);
  NpcInterractionCID m_InteractionCID;
};

struct CPacket_ADD_NPC_INTERACTION_RES {
  static constexpr kv_MessageId ID = toClient(85);
  int m_sErrorCode = 0;
  NpcInterractionCID m_InteractionCID;
};

struct CPacket_COMPLETE_STORY_SCENE_REQ {
  static constexpr kv_MessageId ID = toServer(48);
  StorySceneCID m_StorySceneCID;
};

// Does not name the scene, unlike the answer for an interaction, so whoever needs it must remember
// it from the request.
struct CPacket_COMPLETE_STORY_SCENE_RES {
  static constexpr kv_MessageId ID = toClient(86);
  int m_sErrorCode = 0;
};
