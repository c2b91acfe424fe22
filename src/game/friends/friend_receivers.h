#pragma once

#include <string>

// What the friend hooks tell the friend screen, which derives from this, as long as it is awake. The answers of the
// add-friend window go to AddFriendWindow (add_friend_window.h), whatever screen is there.
class FriendCodeReceiver {  // FriendMain
 public:
  virtual void SetMyFriendCode(const std::string& code) = 0;  // twelve characters without hyphens
  virtual void SetFriendCount(int count) = 0;                 // of the players who have registered it

 protected:
  ~FriendCodeReceiver() = default;
};
