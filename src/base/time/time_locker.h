#pragma once

#include <cstdint>

#include "base/time/time_helper.h"

// Holds for a while of real time, so also during a pause. Each lock replaces the one before.
class kv_TimeLocker {
 public:
  void lock(int ms = 60000) { m_until = qd_TimeHelper::GetRealTickCount() + ms; }
  bool isLock() const { return qd_TimeHelper::GetRealTickCount() < m_until; }

 private:
  std::int64_t m_until = 0;
};
