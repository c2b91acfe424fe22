/*
 * Fills the friend model directly from a packet made here, so that no request or server is needed.
 */
#pragma once

#include "data/enums/character_types.h"
#include "data/enums/screen_types.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"

// Nell becomes the player's only friend, and the one whose skill goes along on the next mission.
inline void bringAFriend() {
  CPacket_FRIEND_INFO_RES friends;
  friends.m_FreindListVec.push_back({.m_usFriendStatus = FriendStatusType::Accept_Request,
                                     .m_wstrUserName = "Nell",
                                     .m_PCCID = PCCID::names().value("pc_witch"),
                                     .m_sGender = GenderType::Female,
                                     .m_nClass = ClassCID::names().value("witch"),
                                     .m_sLevel = 10,
                                     .m_sClassLevel = 5});
  kv_FriendModel& model = kv_UserDB::FriendModel();
  // The list goes in first, so that the name chosen next belongs to a friend who is in it. Both
  // calls must use the same name.
  model.InitFriendList(friends);
  model.SetFriendSkillUser("Nell");
}
