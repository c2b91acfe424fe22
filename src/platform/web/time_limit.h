#pragma once

#include <ctime>

namespace platform::web {

// For work that a page can make endless. It counts the processor time of this thread, so a busy machine ends nothing.
class TimeLimit {
 public:
  explicit TimeLimit(double seconds = 0) : m_end(now() + seconds) {}
  bool isOver() const { return now() > m_end; }

 private:
  static double now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  }
  double m_end;
};

}  // namespace platform::web
