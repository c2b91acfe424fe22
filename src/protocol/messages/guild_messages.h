#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/player_records.h"
#include "protocol/records/profile_records.h"

// The player's guild: founding, members and ranks, invitations, and its chat.

struct CPacket_GUILD_CHECK_NAME_REQ {
  static constexpr kv_MessageId ID = toServer(127);
  std::string m_wstrName;
};

struct CPacket_GUILD_CHECK_NAME_RES {
  static constexpr kv_MessageId ID = toClient(205);
  int m_sErrorCode = 0;
  std::string m_wstrNGWord;  // the word for which the name is refused
};

struct CPacket_GUILD_MAKE_REQ {
  static constexpr kv_MessageId ID = toServer(128);
  std::string m_wstrName;
};

struct CPacket_GUILD_MAKE_RES {
  static constexpr kv_MessageId ID = toClient(206);
  int m_sErrorCode = 0;
  std::string m_wstrName;
};

struct CPacket_GUILD_BREAK_REQ {
  static constexpr kv_MessageId ID = toServer(129);
};

struct CPacket_GUILD_BREAK_RES {
  static constexpr kv_MessageId ID = toClient(207);
  int m_sErrorCode = 0;
};

struct CPacket_GUILD_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(131);
};

struct CPacket_GUILD_INFO_RES {
  static constexpr kv_MessageId ID = toClient(209);
  int m_sErrorCode = 0;
  std::string m_wstrGuildName;  // empty: no guild
  std::string m_wstrGuildMessage;
  int m_nCreatedDate = 0;
  int m_sMemberCount = 0;
  int m_sMaxMemberCount = 0;
};

struct CPacket_GUILD_SET_MESSAGE_REQ {
  static constexpr kv_MessageId ID = toServer(130);
  std::string m_wstrMessage;
};

struct CPacket_GUILD_SET_MESSAGE_RES {
  static constexpr kv_MessageId ID = toClient(208);
  int m_sErrorCode = 0;
  std::string m_wstrMessage;
};

struct CPacket_GUILD_MEMBER_LIST_REQ {
  static constexpr kv_MessageId ID = toServer(132);
  std::uint32_t m_unmemberListRevision = 0;  // of the list that the client holds, or 0
};

// The whole list, or what has changed since the revision that was named.
struct CPacket_GUILD_MEMBER_LIST_RES {
  static constexpr kv_MessageId ID = toClient(210);
  int m_sErrorCode = 0;
  std::uint32_t m_unmemberListRevision = 0;
  kv_List<CGuildMember> m_GuildMembersVec;
  kv_List<CUIDData> m_LeaveMembersVec;  // member ids
};

struct CPacket_GUILD_SET_MEMBER_LEVEL_REQ {
  static constexpr kv_MessageId ID = toServer(133);
  std::uint32_t m_MemberId = 0;
  int m_sMemberLevel = 0;  // GuildMemberLevelType
};

struct CPacket_GUILD_SET_MEMBER_LEVEL_RES {
  static constexpr kv_MessageId ID = toClient(211);
  int m_sErrorCode = 0;
  std::uint32_t m_MemberId = 0;
  int m_sMemberLevel = 0;
};

struct CPacket_GUILD_CHECK_INVITE_REQ {
  static constexpr kv_MessageId ID = toServer(134);
  std::string m_wstrUserName;
};

struct CPacket_GUILD_CHECK_INVITE_RES {
  static constexpr kv_MessageId ID = toClient(212);
  int m_sErrorCode = 0;
  CGuildInvitee m_Invitee;
};

struct CPacket_GUILD_INVITE_REQ {
  static constexpr kv_MessageId ID = toServer(135);
  std::string m_wstrUserName;
};

struct CPacket_GUILD_INVITE_RES {
  static constexpr kv_MessageId ID = toClient(213);
  int m_sErrorCode = 0;
};

struct CPacket_GUILD_INVITE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(214);
  std::string m_wstrGuildName;
};

struct CPacket_GUILD_INVITE_RESPONSE_REQ {
  static constexpr kv_MessageId ID = toServer(136);
  bool m_bIsYes = false;
};

struct CPacket_GUILD_INVITE_RESPONSE_RES {
  static constexpr kv_MessageId ID = toClient(215);
  int m_sErrorCode = 0;
  bool m_bIsYes = false;
};

struct CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(220);
  std::uint32_t m_UserUID = 0;
  std::string m_wstrGuildName;
};

struct CPacket_GUILD_LEAVE_REQ {
  static constexpr kv_MessageId ID = toServer(138);
};

struct CPacket_GUILD_LEAVE_RES {
  static constexpr kv_MessageId ID = toClient(218);
  int m_sErrorCode = 0;
};

struct CPacket_GUILD_KICK_GUILD_MEMBER_REQ {
  static constexpr kv_MessageId ID = toServer(139);
  std::uint32_t m_MemberId = 0;
};

struct CPacket_GUILD_KICK_GUILD_MEMBER_RES {
  static constexpr kv_MessageId ID = toClient(219);
  int m_sErrorCode = 0;
  std::uint32_t m_MemberId = 0;
};

struct CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(221);
  std::uint32_t m_UserUID = 0;
  bool m_bisKick = false;  // thrown out
};

struct CPacket_GUILD_CHAT_REQ {
  static constexpr kv_MessageId ID = toServer(137);
  std::string m_wstrMessage;
};

struct CPacket_GUILD_CHAT_RES {
  static constexpr kv_MessageId ID = toClient(216);
  int m_sErrorCode = 0;
  std::string m_wstrName;
  std::string m_wstrMessage;
};

struct CPacket_GUILD_CHAT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(217);
  std::string m_wstrName;
  std::string m_wstrMessage;
};
