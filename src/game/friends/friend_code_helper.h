#pragma once

#include <string>

#include "objects/client_state.h"

// The code by which others find the player. It stays for the whole run.
namespace FriendCodeHelper {

const std::string& friendCode();  // empty until the server has told it
int friendCount();                // of the players who have registered it
void SendFriendCodeRegisterInfo();
void SetFriendCodeInfo(int count, const std::string& code);  // also tells the friend screen, if it is awake

inline bool& friendCodeInput = kv_ClientState<bool>();  // the player has skipped the popup that asks for another's code

}  // namespace FriendCodeHelper
