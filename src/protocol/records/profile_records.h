#pragma once

#include "data/record.h"

// Other players. The four profiles hold nearly the same facts, each in an order of its own.

struct CFriendData {
  std::uint32_t m_usFriendStatus = 0;  // FriendStatusType
  bool m_bIsPYX_User = false;          // signs in through the PC portal
  std::string m_wstrUserName;          // the key of the friend list
  PCCID m_PCCID;
  int m_sGender = 0;
  ClassCID m_nClass;
  int m_sLevel = 0;
  int m_sClassLevel = 0;
  ItemCID m_nEquipWeaponItemCID;
  int m_sDragonLv = 0;
  int m_sDragonTier = 0;
  bool m_bIsOnline = false;
  int m_nLastLoginTime = 0;
  int m_nSkillRemainTime = 0;  // seconds from now until the friend's skill can be chosen again
  std::string m_wstrComment;
};

struct COtherUserData {
  ClassCID m_nClass;
  int m_sClassLevel = 0;
  int m_sLevel = 0;
  int m_sGender = 0;
  PCCID m_PCCID;
  std::string m_wstrOtherUserName;
  std::string m_wstrComment;
  bool m_bIsPYX_User = false;
  bool m_bIsOnline = false;
  ItemCID m_nEquipWeaponItemCID;
  int m_sDragonLv = 0;
  int m_sDragonTier = 0;
};

struct CGuildMember {
  std::uint32_t m_GuildMemberId = 0;
  int m_sGuildMemberLevel = 0;  // GuildMemberLevelType
  std::string m_wstrUserName;
  PCCID m_PCCID;
  int m_sGender = 0;
  ClassCID m_nClass;
  int m_sClassLevel = 0;
  int m_sLevel = 0;
  ItemCID m_nEquipWeaponItemCID;
  int m_sDragonTier = 0;
  int m_sDragonLv = 0;
  bool m_bIsOnline = false;
  int m_nLastLoginTime = 0;
};

struct CGuildInvitee {
  std::string m_wstrUserName;
  PCCID m_PCCID;
  int m_sGender = 0;
  ClassCID m_nClass;
  int m_sClassLevel = 0;
  int m_sLevel = 0;
  ItemCID m_nEquipWeaponItemCID;
  int m_sDragonTier = 0;
  int m_sDragonLv = 0;
};

// What all four tell of a player beside the name.
template <class To, class From>
void kv_CopyProfile(To& to, const From& from) {
  to.m_PCCID = from.m_PCCID;
  to.m_sGender = from.m_sGender;
  to.m_nClass = from.m_nClass;
  to.m_sClassLevel = from.m_sClassLevel;
  to.m_sLevel = from.m_sLevel;
  to.m_nEquipWeaponItemCID = from.m_nEquipWeaponItemCID;
  to.m_sDragonLv = from.m_sDragonLv;
  to.m_sDragonTier = from.m_sDragonTier;
}

// A friend who is invited into a multiplayer mission.
struct CGuestFriendData {
  std::string m_wstrUserName;
};
