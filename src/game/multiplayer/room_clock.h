#pragma once

#include <cstdint>
#include <optional>
#include <set>

// The times of a wait room, on the game clock: how long its leader may hesitate, and the countdown to the mission,
// which leaves more time while somebody picks a partner.
class RoomClock {
 public:
  void leaderWaits();  // from now on, if it does not run already. The countdown ends it
  void leaderDecides() { m_leaderSince.reset(); }
  bool isLeaderWaiting() const { return m_leaderSince.has_value(); }
  bool isLeaderLate() const;

  void start();
  void stop() { m_start.reset(), m_leaderSince.reset(); }
  bool isCounting() const { return m_start.has_value(); }
  int secondsLeft() const;  // while it counts

  void beginPicking(std::uint32_t user);
  void endPicking(std::uint32_t user);  // the last one shortens a long countdown
  bool isPicking(std::uint32_t user) const { return m_picking.contains(user); }

 private:
  std::optional<std::int64_t> m_start, m_leaderSince;
  int m_seconds = 0;  // the countdown's length
  std::set<std::uint32_t> m_picking;
  int m_pickers = 0;  // by their notices: who has begun twice never ends
};
