#pragma once

#include <cstdint>

// Whether the party plays the mission again: the screen UIFileCID::ResultContinue.
class ContinueVoteReceiver {
 public:
  virtual void SetResultContinueInfo(int missionCid, bool testDrive) = 0;
  virtual void BeforeData(std::uint32_t userId, bool accept, bool cancel) = 0;  // a vote from before it opened

 protected:
  ~ContinueVoteReceiver() = default;
};
