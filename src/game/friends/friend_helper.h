#pragma once

#include <string>

#include "objects/ref.h"

class Net_User;
struct CPacket_FRIEND_SKILL_BEGIN_RES;
struct kv_ClassInfoType;
struct kv_MissionExInfoType;

// What screens and answer hooks share about the player's friends.
namespace FriendHelper {

inline bool TryRefreshFriendList(bool /*bUpdate*/) { return false; }  // true when it was sent

// Strangers whom the server proposes; kv_EventType_Friend::UPDATE_RANDOM_USER tells of the answer. False: not sent.
bool ReqRandomUserList();

// What a mission together brings. Null is a mission without a row.
int pointsFor(bool isFriend, const kv_MissionExInfoType* mission);

const std::string& skillNameOf(const kv_ClassInfoType& row);  // of the skill that its players lend

// The figure of the friend who drops by to cast a skill: as the server announces it, or as the player has chosen it and
// while that may still be called. It looks as the skill's row says, is in no registry yet, and may still be loading.
// Null when a row is missing.
kv_Ref<Net_User> Create_FriendSkillUserFromPacket(const CPacket_FRIEND_SKILL_BEGIN_RES& answer);
kv_Ref<Net_User> Create_FriendSkillUserFromUserDB();

}  // namespace FriendHelper
