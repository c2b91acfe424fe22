#pragma once

// The requests about the player's friends. None is sent yet.
namespace FriendHelper {

inline bool TryRefreshFriendList(bool /*bUpdate*/) { return false; }  // true when it was sent

}  // namespace FriendHelper
