#pragma once

#include <string>

// The code by which others find the player. It stays for the whole run.
namespace FriendCodeHelper {

const std::string& friendCode();  // empty until the server has told it
int friendCount();                // of the players who have registered it
void SendFriendCodeRegisterInfo();
void SetFriendCodeInfo(int count, const std::string& code);  // also tells the friend screen, if it is awake

inline bool friendCodeInput = false;  // the player has skipped the popup that asks for another's code

void reset();  // as at the start of the program

}  // namespace FriendCodeHelper
