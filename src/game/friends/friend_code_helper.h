#pragma once

#include <string>

// The code by which others find the player. So far nobody asks for it.
namespace FriendCodeHelper {

inline std::string friendCode() { return {}; }  // empty until the server has told it
inline void SendFriendCodeRegisterInfo() {}

}  // namespace FriendCodeHelper
