#pragma once

#include <cstdint>
#include <deque>

// Keeps the player from flooding a channel: after too many lines in a short time, none leaves for some seconds. Each
// chat screen has its own. The numbers are those of the group "Chatting" in the constant table.
class FloodGuard {
 public:
  bool maySend();  // counts the line that is about to leave; false after telling the player when he can go on

 private:
  void tell(std::int64_t seconds) const;

  std::deque<std::int64_t> m_sent;  // times of the real clock, in ms
  std::int64_t m_blockedSince = 0;
  bool m_isBlocked = false;
};
