#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "base/time/time_helper.h"

// A few cool-downs by key, on the game clock. One is over at its end tick.
class kv_CoolTimer {
 public:
  kv_CoolTimer() { m_entries.reserve(1); }  // most have one key, and record it in mid-fight

  void Record(int key, std::int64_t ms) {
    std::erase_if(m_entries, [&](const Entry& entry) { return entry.key == key; });
    m_entries.push_back({key, qd_TimeHelper::GetTickCount() + ms});
  }
  bool IsInCooling(int key) const {
    const auto found = std::ranges::find(m_entries, key, &Entry::key);
    return found != m_entries.end() && qd_TimeHelper::GetTickCount() < found->endTick;
  }
  void ResetCoolingAll() { m_entries.clear(); }

 private:
  struct Entry {
    int key;
    std::int64_t endTick;
  };
  std::vector<Entry> m_entries;
};
