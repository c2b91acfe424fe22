#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/profile_records.h"

// Friends, friend codes and profiles. Players go by their names; a code travels without its hyphens.

struct CPacket_FRIEND_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(86);
  bool m_bIsUpdate = false;
};

struct CPacket_FRIEND_INFO_RES {
  static constexpr kv_MessageId ID = toClient(147);
  int m_sErrorCode = 0;
  bool m_bIsUpdate = false;  // changes by name; else the whole list
  kv_List<CFriendData> m_FreindListVec;
};

// The player has seen what was new in the list.
struct CPacket_FRIEND_NOTICE_REQ {
  static constexpr kv_MessageId ID = toServer(87);
};

struct CPacket_FRIEND_NOTICE_RES {
  static constexpr kv_MessageId ID = toClient(149);
  int m_sErrorCode = 0;
};

// Asks somebody to be a friend.
struct CPacket_FRIEND_CONTACT_REQ {
  static constexpr kv_MessageId ID = toServer(89);
  std::string m_wstrUserName;
};

struct CPacket_FRIEND_CONTACT_RES {
  static constexpr kv_MessageId ID = toClient(150);
  int m_sErrorCode = 0;
  std::string m_wstrUserName;
};

struct CPacket_FRIEND_CONTACT_CONFIRM_REQ {
  static constexpr kv_MessageId ID = toServer(90);
  bool m_bbAccept = true;
  std::string m_wstrUserName;
};

struct CPacket_FRIEND_CONTACT_CONFIRM_RES {
  static constexpr kv_MessageId ID = toClient(151);
  int m_sErrorCode = 0;
  bool m_bbAccept = true;
  std::string m_wstrUserName;
};

struct CPacket_FRIEND_REMOVE_REQ {
  static constexpr kv_MessageId ID = toServer(91);
  std::string m_wstrUserName;
};

struct CPacket_FRIEND_REMOVE_RES {
  static constexpr kv_MessageId ID = toClient(152);
  int m_sErrorCode = 0;
  std::string m_wstrUserName;
};

struct CPacket_MY_FRIEND_CODE_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(108);
};

struct CPacket_MY_FRIEND_CODE_INFO_RES {
  static constexpr kv_MessageId ID = toClient(181);
  int m_sErrorCode = 0;
  int m_sRegisterFriendCount = 0;  // how many players have registered it
  std::string m_wstrFriendCode;
};

struct CPacket_FRIEND_CODE_SEARCH_REQ {
  static constexpr kv_MessageId ID = toServer(88);
  std::string m_wstrFriendCode;
};

struct CPacket_FRIEND_CODE_SEARCH_RES {
  static constexpr kv_MessageId ID = toClient(148);
  int m_sErrorCode = 0;
  COtherUserData m_SearchUserData;
};

struct CPacket_REGISTER_FRIEND_CODE_REQ {
  static constexpr kv_MessageId ID = toServer(107);
  std::string m_wstrFriendCode;
};

struct CPacket_REGISTER_FRIEND_CODE_RES {
  static constexpr kv_MessageId ID = toClient(180);
  int m_sErrorCode = 0;
};

struct CPacket_FRIEND_CODE_VALIDATION_REQ {
  static constexpr kv_MessageId ID = toServer(112);
  std::string m_wstrFriendCode;
};

struct CPacket_FRIEND_CODE_VALIDATION_RES {
  static constexpr kv_MessageId ID = toClient(186);
  int m_sErrorCode = 0;
};

struct CPacket_OTHER_USER_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(103);
  std::string m_wstrOtherUserName;
  bool m_bisGuild = false;  // asked from the guild's member list
};

struct CPacket_OTHER_USER_INFO_RES {
  static constexpr kv_MessageId ID = toClient(173);
  int m_sErrorCode = 0;
  bool m_bIsFriend = false;
  COtherUserData m_OtherUserData;
};

// Asks for random players, whose skills can be taken into a mission.
struct CPacket_OTHER_USER_INFO_LIST_REQ {
  static constexpr kv_MessageId ID = toServer(105);
};

struct CPacket_OTHER_USER_INFO_LIST_RES {
  static constexpr kv_MessageId ID = toClient(175);
  int m_sErrorCode = 0;
  kv_List<COtherUserData> m_OtherUserDataListVec;
};

struct CPacket_USER_COMMENT_UPDATE_REQ {
  static constexpr kv_MessageId ID = toServer(104);
  std::string m_wstrComment;
};

struct CPacket_USER_COMMENT_UPDATE_RES {
  static constexpr kv_MessageId ID = toClient(174);
  int m_sErrorCode = 0;
  std::string m_wstrComment;
};
