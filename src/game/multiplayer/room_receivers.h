#pragma once

#include <cstdint>
#include <string>

// What the wait room and the hooks of its messages tell the screens around it, which derive from these.

class MatchListReceiver {  // MultiMatch
 public:
  virtual void onDeActiveReady() = 0;    // closes the wait room
  virtual void onDeActiveTimeOut() = 0;  // the same, and tells that the leader has waited for too long

 protected:
  ~MatchListReceiver() = default;
};

class InvitationReceiver {  // MultiInvite
 public:
  // As the invitation has them; the last is the host's partner, or 0.
  virtual void SetInviteInfo(int mission, int difficulty, std::uint32_t waitingRoom, int hostServer,
                             const std::string& hostName, int partner) = 0;
  virtual void onDeActiveReady() = 0;  // closes the wait room that a guest has entered

 protected:
  ~InvitationReceiver() = default;
};
