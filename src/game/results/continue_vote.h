#pragma once

#include <cstdint>

// Whether the party plays the mission again: the screen UIFileCID::ResultContinue.
class ContinueVoteReceiver {
 public:
  virtual void SetResultContinueInfo(int missionCid, bool testDrive) = 0;
  virtual void BeforeData(std::uint32_t userId, bool accept, bool cancel) = 0;      // a vote from before it opened
  virtual void ContinueAccept(std::uint32_t userId, bool accept, bool closed) = 0;  // a vote while it is open
  virtual void ContinueAccept_Ex() = 0;  // the server has refused the player's vote
  virtual void MissionReStart() = 0;     // all have agreed

 protected:
  ~ContinueVoteReceiver() = default;
};
