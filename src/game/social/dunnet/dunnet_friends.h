#pragma once

#include <string>

#include "game/social/dunnet/dunnet_helper.h"

namespace DunnetStruct {
struct DunnetFriend;
}

// The player's friends at the social service, who are not the game's friends. A user is named by its unique id.
namespace qd_DunnetHelper {

void RequestFriend_GetList(int offset, int count, Reply reply);  // offset 0 replaces the cached friends
void RequestFriend_GetListAll(Reply reply);                      // page by page, with a success for each
void RequestFriend_ReceivedRequestList(int offset, int count, Reply reply);
void RequestFriend_GetPossibleInviteList(int offset, int count, Reply reply);
void RequestFriend_SearchByDuntomoPass(const std::string& unique_id, Reply reply);

void RequestFriend_Request(const std::string& unique_id, Reply reply);
enum FriendReply : int { ACCEPT = 1, DENY };
void RequestFriend_ReplyToRequest(const std::string& uniqueId, FriendReply answer, Reply reply);
void RequestFriend_Release(const std::string& unique_id, Reply reply);
void RequestFriend_Invite(const std::string& uniqueId, const std::string& msg, Reply reply);  // to the game
enum FriendMark : int { UNLIKED = 1, LIKED };
void RequestFriendAttrModify(const std::string& unique_id, FriendMark attribute, Reply reply);

// --- In the cache ---

void ReleaseFriend(const std::string& uniqueId);
DunnetStruct::DunnetFriend* GetDunFriend(const std::string& uniqueId);  // null: nobody
inline bool IsDunFriend(const std::string& uniqueId) { return GetDunFriend(uniqueId) != nullptr; }

}  // namespace qd_DunnetHelper
