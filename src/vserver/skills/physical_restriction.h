#pragma once

#include "vserver/skills/cool_down.h"

// The time in which an actor is being thrown about: nothing else moves it, and it neither chases nor casts.
class vs_PhysicalRestriction {
 public:
  void UpdateRestriction(std::int64_t now, int durationMs) { m_window = {now, durationMs}; }
  bool IsRestriction(std::int64_t now) const { return !m_window.IsEnableUse(now); }
  int GetRemainTime(std::int64_t now) const { return m_window.GetRemainTime(now); }

 private:
  vs_CoolDownTimeInfo m_window;
};
