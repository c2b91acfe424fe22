#pragma once

#include "protocol/records/profile_records.h"
#include "server/game_server.h"

// Other players, by the names of their characters: accounts, whether they are online or not, and some who never log in.

const std::string& nameOf(const Account& account);
Account* accountOf(GameServer& server, std::string_view player);        // null for those who never log in
Session* sessionOfPlayer(GameServer& server, std::string_view player);  // null while the player is offline

int friendStatusOf(const Account& account, std::string_view player);
bool isFriend(int status);

struct Profile : COtherUserData {
  int lastLogin = 0;  // seconds since 1970 UTC
};
std::optional<Profile> findProfile(GameServer& server, std::string_view player);
kv_List<COtherUserData> strangers();  // who lend their skills

// CFriendData, CGuildMember or CGuildInvitee.
template <class Record>
Record recordOf(const Profile& profile) {
  Record record;
  record.m_wstrUserName = profile.m_wstrOtherUserName;
  kv_CopyProfile(record, profile);
  if constexpr (requires { record.m_nLastLoginTime; }) {
    record.m_bIsOnline = profile.m_bIsOnline;
    record.m_nLastLoginTime = profile.lastLogin;
  }
  if constexpr (requires { record.m_wstrComment; }) record.m_wstrComment = profile.m_wstrComment;
  return record;
}
