#pragma once

#include <ctime>

namespace platform::web {

// The processor time of this thread, so that a busy machine ends nothing.
inline double secondsOfWork() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// For work that a page can make endless.
class TimeLimit {
 public:
  explicit TimeLimit(double seconds = 0) : m_end(secondsOfWork() + seconds) {}
  bool isOver() const { return secondsOfWork() > m_end; }

 private:
  double m_end;
};

}  // namespace platform::web
