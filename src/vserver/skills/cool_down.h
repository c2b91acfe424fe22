#pragma once

#include <algorithm>
#include <climits>
#include <cstdint>

// The time in which a skill cannot be used again, in ms of the game clock. It is over at its end tick.
class vs_CoolDownTimeInfo {
 public:
  vs_CoolDownTimeInfo() = default;
  vs_CoolDownTimeInfo(std::int64_t startTick, std::int64_t length) : m_startTick(startTick), m_length(length) {}

  void ResetCooldownTime(std::int64_t length) { m_length = length; }
  void UpdateStartTick(std::int64_t tick) { m_startTick = tick; }

  bool IsEnableUse(std::int64_t now) const { return now - m_startTick >= m_length; }
  int GetRemainTime(std::int64_t now) const {  // as much of it as a notice can say
    return IsEnableUse(now) ? 0 : int(std::min<std::int64_t>(m_length - (now - m_startTick), INT_MAX));
  }

 private:
  std::int64_t m_startTick = 0, m_length = 0;
};
