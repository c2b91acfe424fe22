#pragma once

#include <string>

#include "objects/ref.h"

class Net_User;
struct CFriendData;
struct COtherUserData;
struct CPacket_FRIEND_SKILL_BEGIN_RES;
struct CUserData;
struct kv_MissionExInfoType;

// What screens and answer hooks share about the player's friends.
namespace FriendHelper {

constexpr int OWN_CODE = -27190;  // the error of whoever looks for their own friend code

void UpdateAlarmDisplay();  // on the HUD: how many friends and requests are new

// Asks for the friend list, to be merged into what the model holds or to replace it. False when it does not: the last
// answer is too fresh or still to come, and the model's list can be shown as it is.
bool TryRefreshFriendList(bool bUpdate);

// Strangers whom the server proposes; kv_EventType_Friend::UPDATE_RANDOM_USER tells of the answer. False: not sent.
bool ReqRandomUserList();

// Tells why the server refuses, with the error table's message if that has one. False for 0 and for -27195, of which
// the player hears nothing.
bool PopupError(int sErrorCode, const std::string& friendName);
std::string ConvErrorMessage(int sErrorCode, const std::string& friendName);  // empty for 0

std::string GetLastLoginTimeString(int nLastLoginTime);  // how long ago, of UTC seconds

// What a mission together brings. Null is a mission without a row.
int pointsFor(bool isFriend, const kv_MissionExInfoType* mission);

COtherUserData profileOf(const CUserData& user, int weaponCid);  // not whether they are online
COtherUserData profileOf(const CFriendData& user);

// The figure of the friend who drops by to cast a skill: as the server announces it, or as the player has chosen it and
// while that may still be called. It looks as the skill's row says, is in no registry yet, and may still be loading.
// Null when a row is missing.
kv_Ref<Net_User> Create_FriendSkillUserFromPacket(const CPacket_FRIEND_SKILL_BEGIN_RES& answer);
kv_Ref<Net_User> Create_FriendSkillUserFromUserDB();

}  // namespace FriendHelper
