#pragma once

#include <sys/types.h>

#include <cstdint>

// The time of a test that several processes play. It passes for all of them alike, however busy the machine is: whoever
// computes for long holds the others up, and nobody's patience ends meanwhile. The test's own process makes it, and
// those that it starts take part by inheritance.
class SharedTime {
 public:
  static SharedTime& INST();

  void add(pid_t started);  // its time goes on from this process's, and ends with it
  bool mayPass(int ms);     // false while another is behind. Else this process has gone on by so much

 private:
  struct Times;
  SharedTime();
  bool hasEnded(pid_t process) const;

  const bool m_isInherited;
  Times& m_times;
};
