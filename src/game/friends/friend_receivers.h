#pragma once

#include <string>

struct CPacket_OTHER_USER_INFO_RES;

// What the friend hooks tell the friend screen, which derives from this, as long as it is awake. The answers of the
// add-friend window go to AddFriendWindow (add_friend_window.h), whatever screen is there.
class FriendCodeReceiver {  // FriendMain
 public:
  virtual void SetMyFriendCode(const std::string& code) = 0;  // twelve characters without hyphens
  virtual void SetFriendCount(int count) = 0;                 // of the players who have registered it

 protected:
  ~FriendCodeReceiver() = default;
};

// A page that shows another player in its own way, while the profile stays closed.
class ProfileReceiver {  // RewardResult_Friend_Single
 public:
  virtual bool awaits(const std::string& userName) const = 0;
  virtual void RecvOtherUserInfoResponse(const CPacket_OTHER_USER_INFO_RES& answer) = 0;  // of that user

 protected:
  ~ProfileReceiver() = default;
};
