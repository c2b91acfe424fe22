#pragma once

#include "data/actor_records.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/item_records.h"
#include "protocol/records/player_records.h"
#include "protocol/records/profile_records.h"

// The waiting rooms of multiplayer missions: invitations, members, the start, and the vote on playing again.

// Without guests the server finds the other players.
struct CPacket_CREATE_MISSION_V3_REQ {
  static constexpr kv_MessageId ID = toServer(62);
  MissionCID m_Mission;
  kv_List<CGuestFriendData> m_GuestFriendNameVec;
  bool m_bPlatformMatching = false;  // with players of all platforms
};

struct CPacket_CREATE_MISSION_V3_RES {
  static constexpr kv_MessageId ID = toClient(118);
  int m_sErrorCode = 0;
  int m_sUserNumber = 0;  // the player's, within the room
};

// An invitation. Against its name it comes from the server.
struct CPacket_INVITE_GUEST_CONFIRM_REQ {
  static constexpr kv_MessageId ID = toClient(119);
  MissionCID m_Mission;
  int m_sDifficulty = 0;
  std::uint32_t m_WaitingRoom = 0;
  int m_sidHostServer = 0;
  std::string m_wstrHostName;
  FellowCID m_BattlePartner;  // the host's, or 0
};

// The guest's reply, copied from the invitation. Against its name it goes to the server.
struct CPacket_INVITE_GUEST_CONFIRM_RES {
  static constexpr kv_MessageId ID = toServer(63);
  MissionCID m_Mission;
  int m_sDifficulty = 0;
  std::uint32_t m_WaitingRoom = 0;
  int m_sidHostServer = 0;
  std::uint32_t m_HostUID = 0;  // nobody sets it
  bool m_bAccept = true;
  std::string m_wstrHostName;
  FellowCID m_BattlePartner;
};

// A guest's reply, to the room's leader.
struct CPacket_HOST_RCV_INVITE_RESULT_RES {
  static constexpr kv_MessageId ID = toClient(120);
  int m_sErrorCode = 0;
  std::string m_wstrUserName;
  bool m_bAccept = false;
  bool m_bOpen = false;  // others have still to reply
};

struct CPacket_MISSION_JOIN_V3_REQ {
  static constexpr kv_MessageId ID = toServer(64);
  MissionCID m_Mission;
  int m_sDifficulty = 0;
  std::uint32_t m_WaitingRoom = 0;
  std::string m_wstrHostName;
  FellowCID m_BattlePartner;
};

struct CPacket_MISSION_JOIN_V3_RES {
  static constexpr kv_MessageId ID = toClient(121);
  int m_sErrorCode = 0;
  MissionCID m_Mission;
  int m_sUserNumber = 0;  // as in CPacket_CREATE_MISSION_V3_RES
};

struct CPacket_WAITINGROOM_USER_ENTER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(32);
  std::uint32_t m_HostUID = 0;  // the room's leader
  int m_sUserNumber = 0;        // within the room
  CUserData m_UserData;
  kv_List<CEquipItemData> m_EquipItemListVec;
};

// Also from a mission.
struct CPacket_WAITINGROOM_USER_EXIT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(33);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_HostUID = 0;  // the room's leader from now on
};

struct CPacket_MISSION_WAITINGROOM_EXIT_REQ {
  static constexpr kv_MessageId ID = toServer(59);
};

struct CPacket_MISSION_WAITINGROOM_EXIT_RES {
  static constexpr kv_MessageId ID = toClient(115);
  int m_sErrorCode = 0;
};

struct CPacket_MISSION_CHANGE_MATCHING_REQ {
  static constexpr kv_MessageId ID = toServer(73);
  bool m_bPlatformMatching = false;
};

struct CPacket_MISSION_CHANGE_MATCHING_NOTIFY {
  static constexpr kv_MessageId ID = toClient(131);
  bool m_bbAutoMatching = false;
};

struct CPacket_MISSION_READY_CHECK_REQ {
  static constexpr kv_MessageId ID = toServer(72);
};

struct CPacket_MISSION_READY_CHECK_NOTIFY {
  static constexpr kv_MessageId ID = toClient(130);
  std::uint32_t m_UserUID = 0;
};

struct CPacket_MISSION_ROOM_MEMBER_LIST_REQ {
  static constexpr kv_MessageId ID = toServer(141);
};

// Has no code.
struct CPacket_MISSION_ROOM_MEMBER_LIST_RES {
  static constexpr kv_MessageId ID = toClient(223);
  kv_List<CUIDData> m_MemberUIDListVec;
};

// The player's vote on playing again.
struct CPacket_MISSION_CONSECUTIVE_REQ {
  static constexpr kv_MessageId ID = toServer(115);
  MissionCID m_Mission;
  bool m_bAccept = false;
};

struct CPacket_MISSION_CONSECUTIVE_RES {
  static constexpr kv_MessageId ID = toClient(188);
  int m_sErrorCode = 0;
};

// Somebody's vote.
struct CPacket_MISSION_CONSECUTIVE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(189);
  MissionCID m_Mission;
  std::uint32_t m_UserUID = 0;
  bool m_bAccept = false;
  bool m_bClosed = false;  // the vote is over, whatever m_bAccept says
};
