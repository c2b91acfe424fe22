#pragma once

#include "base/maths/geometry.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/mission_records.h"

// One run of a mission, and the ways home and to the metropolis. SINGLE is for runs on the virtual server, V3 for those
// on the real one, whose rooms are in room_messages.h.

struct CPacket_GOTO_HOMETOWN_REQ {
  static constexpr kv_MessageId ID = toServer(55);
};

struct CPacket_GOTO_HOMETOWN_RES {
  static constexpr kv_MessageId ID = toClient(111);
  int m_sErrorCode = 0;
};

struct CPacket_GOTO_METROPOLIS_REQ {
  static constexpr kv_MessageId ID = toServer(56);
};

struct CPacket_GOTO_METROPOLIS_RES {
  static constexpr kv_MessageId ID = toClient(112);
  int m_sErrorCode = 0;
};

struct CPacket_CHECK_REQUIRE_MISSION_EX_REQ {
  static constexpr kv_MessageId ID = toServer(61);
  MissionCID m_Mission;
  bool m_bbMulti = false;
};

struct CPacket_CHECK_REQUIRE_MISSION_EX_RES {
  static constexpr kv_MessageId ID = toClient(117);
  int m_sErrorCode = 0;
  MissionCID m_Mission;
  bool m_bbMulti = false;
};

// Tells the real server of a run that it will not see.
struct CPacket_CREATE_MISSION_SINGLE_REQ {
  static constexpr kv_MessageId ID = toServer(57);
  MissionCID m_Mission;
  std::string m_wstrFriendName;  // whose skill the player has chosen, or empty
};

struct CPacket_CREATE_MISSION_SINGLE_RES {
  static constexpr kv_MessageId ID = toClient(113);
  int m_sErrorCode = 0;
};

struct CPacket_MISSION_START_REQ {
  static constexpr kv_MessageId ID = toServer(70);
  MissionCID m_Mission;
};

struct CPacket_MISSION_START_RES {
  static constexpr kv_MessageId ID = toClient(128);
  int m_sErrorCode = 0;
};

struct CPacket_MISSION_STATE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(72);
  MissionCID m_MissionCID;
  int m_scurrentState = 0;  // MissionStateType
};

// TargetKill has the monster and the kills so far as parameters, StageObject the objects still to go.
struct CPacket_MISSION_EVENT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(73);
  int m_seventType = 0;  // MissionNotifyType
  int m_scurrentState = 0;
  int m_sParam1 = 0;
  int m_sParam2 = 0;
};

// An actor says something.
struct CPacket_DISPLAY_BUBBLETEXT__NOTIFY {
  static constexpr kv_MessageId ID = toClient(108);
  std::uint32_t m_ActorUID = 0;
  int m_nTextID = 0;
};

struct CPacket_MISSION_PORTAL_PREPARE_REQ {
  static constexpr kv_MessageId ID = toServer(67);
  bool m_bbOnStayed =
      false;  // true on stepping onto a portal; false on leaving it, and when the next sector has loaded
  int m_sZoneSectorIdx = 0;
  int m_sDestinationIdx = 0;
};

struct CPacket_MISSION_PORTAL_PREPARE_RES {
  static constexpr kv_MessageId ID = toClient(124);
  enum : int { STAY_NOTED = 1, LEFT, GO };
  int m_sErrorCode = 0;
  int m_sStatus = 0;
  int m_sZoneSectorIdx = 0;  // where to GO
  int m_sDestinationIdx = 0;
};

// Through a portal of a single-player mission or of the metropolis.
struct CPacket_MISSION_PORTAL_EX_REQ {
  static constexpr kv_MessageId ID = toServer(66);
  int m_sZoneSectorIdx = 0;
  int m_sDestinationIdx = 0;
  kv_Point m_vDestPos;  // nobody sets it: the answer tells
};

struct CPacket_MISSION_PORTAL_EX_RES {
  static constexpr kv_MessageId ID = toClient(123);
  int m_sErrorCode = 0;
  ZoneCID m_ZoneCID;
  int m_sZoneSectorIdx = 0;
  int m_sDestinationIdx = 0;
  kv_Point m_vDestPos;
};

struct CPacket_MISSION_PORTAL_V3_REQ {
  static constexpr kv_MessageId ID = toServer(68);
  int m_sZoneSectorIdx = 0;
  int m_sDestinationIdx = 0;
};

struct CPacket_MISSION_PORTAL_V3_RES {
  static constexpr kv_MessageId ID = toClient(125);
  int m_sErrorCode = 0;
  int m_sZoneSectorIdx = 0;
  int m_sDestinationIdx = 0;
};

struct CPacket_FINISH_MISSION_SINGLE_REQ {
  static constexpr kv_MessageId ID = toServer(58);
  MissionCID m_Mission;
  int m_nCorrectTimeSec = 0;  // milliseconds of loading and pause, which don't count
  int m_sTransDragonCount = 0;
  int m_sTransDragonFever3Count = 0;  // those at the gauge's top step
  int m_nSkillConnectCount = 0;       // the longest chain
  kv_List<CMissionMonsterData> m_MonsterListVec;
};

// Rewards go by their places: 0 to 3 the basic line, 4 time attack, 5 special, 6 completion. The two extra lines have
// four each, and stay locked until they are bought.
struct CPacket_FINISH_MISSION_SINGLE_RES {
  static constexpr kv_MessageId ID = toClient(114);
  int m_sErrorCode = 0;
  CMissionRewardData m_RewardInfo;
  kv_List<CMissionRewardSlotData> m_RewardSlotInfoVec;
  kv_List<CMissionRewardSlotData> m_ExtendRewardSlot1Vec;
  kv_List<CMissionRewardSlotData> m_ExtendRewardSlot2Vec;
  int m_nClearTimeSec = 0;
};

struct CPacket_FINISH_MISSION_V3_REQ {
  static constexpr kv_MessageId ID = toServer(69);
  MissionCID m_Mission;
  int m_sCorrectTimeSec = 0;    // milliseconds of loading, of which the low 16 bits travel
  int m_sTransDragonCount = 0;  // only those at the gauge's top step
  kv_List<CMissionMonsterData> m_MonsterListVec;
};

// With the places of CPacket_FINISH_MISSION_SINGLE_RES.
struct CPacket_FINISH_MISSION_V3_RES {
  static constexpr kv_MessageId ID = toClient(126);
  int m_sErrorCode = 0;
  CMissionRewardData m_RewardInfo;
  kv_List<CMissionRewardSlotData> m_RewardSlotInfoVec;
  kv_List<CMissionRewardSlotData> m_ExtendRewardSlot1Vec;
  kv_List<CMissionRewardSlotData> m_ExtendRewardSlot2Vec;
  int m_nClearTimeSec = 0;
};

struct CPacket_MISSION_REWARD_UNLOCK_SLOT_REQ {
  static constexpr kv_MessageId ID = toServer(60);
  int m_sSlotGroup = 0;  // extra line 1 or 2
};

struct CPacket_MISSION_REWARD_UNLOCK_SLOT_RES {
  static constexpr kv_MessageId ID = toClient(116);
  int m_sErrorCode = 0;
  int m_sSlotGroup = 0;
  kv_List<CMissionRewardSlotData> m_CompleteGoodsVec;  // the completion reward that it earned, if any
};

// Gives up a multiplayer run.
struct CPacket_MISSION_RETIRE_REQ {
  static constexpr kv_MessageId ID = toServer(65);
  std::uint32_t m_usReason = 0;  // MissionEndReasonType
  int m_sCorrectTimeSec = 0;     // milliseconds of loading
  int m_sTransDragonCount = 0;
  kv_List<CMissionMonsterData> m_MonsterListVec;
  MissionCID m_Mission;
};

struct CPacket_MISSION_RETIRE_RES {
  static constexpr kv_MessageId ID = toClient(122);
  int m_sErrorCode = 0;
};

// Gives up a single-player run. The real server hears nothing of it.
struct CPacket_VS_MISSION_RETIRE_REQ {
  static constexpr kv_MessageId ID = toServer(vs_C2S::VS_MISSION_RETIRE_REQ);
  std::uint32_t m_usReason = 0;  // MissionEndReasonType
};

// The client's registry drops it.
struct CPacket_VS_MISSION_RETIRE_RES {
  static constexpr kv_MessageId ID = toClient(vs_S2C::VS_MISSION_RETIRE_RES);
  int m_sErrorCode = 0;
};
