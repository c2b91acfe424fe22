#pragma once

#include "data/actor_records.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/fellow_records.h"
#include "protocol/records/hometown_records.h"
#include "protocol/records/mission_records.h"
#include "protocol/records/player_records.h"
#include "protocol/records/quest_records.h"
#include "protocol/records/server_records.h"

// From the handshake to the end of the load, in about that order.

// The version of the protocol that both sides must speak.
struct PacketData {
  static constexpr std::uint32_t C2S = 288, S2C = 445, VERSION = 326;
};

// The first message on a connection, with the three numbers of PacketData.
struct CPacket_VERSION_REQ {
  static constexpr kv_MessageId ID = toServer(0);
  std::uint32_t m_usC2S = 0;
  std::uint32_t m_usS2C = 0;
  std::uint32_t m_usPacketData = 0;
  std::string m_wstrReleaseNo;  // the application's version
  int m_sPlatform = 0;
  int m_sChannel = 0;            // kv_LoginChannelType
  bool m_bInviteFriend = false;  // while following an invitation to another server
};

struct CPacket_VERSION_RES {
  static constexpr kv_MessageId ID = toClient(1);
  int m_sErrorCode = 0;
};

// The password travels as it was typed: never log this message's body.
struct CPacket_LOGIN_REQ {
  static constexpr kv_MessageId ID = toServer(1);
  std::string m_wstrAccount;
  std::string m_wstrPassword;
  int m_sPlatform = 0;
  int m_sChannel = 0;
};

struct CPacket_LOGIN_RES {
  static constexpr kv_MessageId ID = toClient(2);
  int m_sErrorCode = 0;
};

// Login by the session key of the web login, which no log may hold either.
struct CPacket_LOGIN_CHECK_REQ {
  static constexpr kv_MessageId ID = toServer(2);
  std::string m_wstrLogin_Key;
  int m_sPlatform = 0;
  int m_sChannel = 0;
  bool m_bInviteFriend = false;
};

struct CPacket_LOGIN_CHECK_RES {
  static constexpr kv_MessageId ID = toClient(3);
  int m_sErrorCode = 0;
};

// Its answer is the end of the connection.
struct CPacket_LOGOUT_REQ {
  static constexpr kv_MessageId ID = toServer(5);
};

struct CPacket_CHECK_CHARACTER_NAME_REQ {
  static constexpr kv_MessageId ID = toServer(4);
  std::string m_wstrName;
};

struct CPacket_CHECK_CHARACTER_NAME_RES {
  static constexpr kv_MessageId ID = toClient(5);
  int m_sErrorCode = 0;
  std::string m_wstrNGWord;  // the word for which the name is refused
};

struct CPacket_CHARACTER_MAKING_REQ {
  static constexpr kv_MessageId ID = toServer(3);
  int m_sGender = 0;
  ClassCID m_nClass;
  int m_sHair = 0;
  int m_sFace = 0;
  int m_nVoice = 0;
  std::string m_wstrName;
};

struct CPacket_CHARACTER_MAKING_RES {
  static constexpr kv_MessageId ID = toClient(4);
  int m_sErrorCode = 0;
};

struct CPacket_USER_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(6);
};

// An account without a character gets code 0, uid 0 and an empty name.
struct CPacket_USER_INFO_RES {
  static constexpr kv_MessageId ID = toClient(6);
  int m_sErrorCode = 0;
  CLoginUserData m_LoginUserData;
};

struct CPacket_HOMETOWN_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(7);
};

struct CPacket_HOMETOWN_INFO_RES {
  static constexpr kv_MessageId ID = toClient(7);
  int m_sErrorCode = 0;
  CHometownMainData m_MainData;
  kv_List<CHometownBuildingData> m_BuildingDataVec;
  kv_List<CHometownAdornmentData> m_AdornmentDataVec;
  kv_List<CHometownNPCData> m_NPCDataVec;
};

struct CPacket_QUEST_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(8);
};

// Comes in parts.
struct CPacket_QUEST_INFO_RES {
  static constexpr kv_MessageId ID = toClient(8);
  int m_sErrorCode = 0;
  kv_List<CQuestData> m_QuestDataVec;
  kv_List<CQuestActionData> m_QuestActionDataVec;
  int m_sRemainCount = 0;  // 0 in the last part
};

struct CPacket_FELLOW_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(9);
};

// Comes in parts.
struct CPacket_FELLOW_INFO_RES {
  static constexpr kv_MessageId ID = toClient(9);
  int m_sErrorCode = 0;
  kv_List<CFellowData> m_FellowDataVec;
  kv_List<CFormationData> m_FormationDataVec;
  int m_sRemainCount = 0;  // 0 in the last part
};

struct CPacket_ITEM_LIST_REQ {
  static constexpr kv_MessageId ID = toServer(24);
};

// Follows the notices that bring the items.
struct CPacket_ITEM_LIST_RES {
  static constexpr kv_MessageId ID = toClient(53);
  int m_sErrorCode = 0;
  int m_sSlotMaxCount = 0;
};

struct CPacket_MISSION_HISTORY_REQ {
  static constexpr kv_MessageId ID = toServer(71);
};

struct CPacket_MISSION_HISTORY_RES {
  static constexpr kv_MessageId ID = toClient(129);
  int m_sErrorCode = 0;
  kv_List<CMissionHistoryData> m_HistoryVec;
};

struct CPacket_PC_PREV_CLASS_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(106);
};

struct CPacket_PC_PREV_CLASS_INFO_RES {
  static constexpr kv_MessageId ID = toClient(179);
  int m_sErrorCode = 0;
  kv_List<CClassData> m_PCPrevClassDataListVec;
};

struct CPacket_INFORMATION_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(12);
};

struct CPacket_INFORMATION_INFO_RES {
  static constexpr kv_MessageId ID = toClient(12);
  int m_sErrorCode = 0;
  kv_List<CInformationData> m_InfoDataVec;
};

// The player has seen a guide that shows only once.
struct CPacket_INFORMATION_COMPLETE_REQ {
  static constexpr kv_MessageId ID = toServer(85);
  InformationGroupCID m_GroupCID;
};

struct CPacket_INFORMATION_COMPLETE_RES {
  static constexpr kv_MessageId ID = toClient(146);
  int m_sErrorCode = 0;
  InformationGroupCID m_GroupCID;
};

struct CPacket_LOADING_COMPLETE_REQ {
  static constexpr kv_MessageId ID = toServer(13);
};

struct CPacket_LOADING_COMPLETE_RES {
  static constexpr kv_MessageId ID = toClient(13);
  int m_sErrorCode = 0;
};

struct CPacket_DAILY_LOGIN_REWARD_NOTIFY {
  static constexpr kv_MessageId ID = toClient(182);
  int m_nPeriodStartTime = 0;
  int m_nDailyRewardIndex = 0;
  int m_nLoginRewardIndex = 0;
  int m_nContinueLoginRewardIndex = 0;
  int m_nBonusRewardIndex = 0;
};

// All events that run, not a change.
struct CPacket_GAME_EVENT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(177);
  kv_List<CGameEventData> m_GameEventDataListVec;
};

// All banners, not a change.
struct CPacket_GAME_BANNER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(178);
  kv_List<CGameBannerData> m_GameBannerDataListVec;
};
