#pragma once

#include <cstdint>
#include <string>

// Time and dice come in here, so that a test can set them.
namespace platform {

std::int64_t nowMs();  // monotonic, since the program started

// The date on the wall with the offset of its zone, in English whatever the locale: "Sat Dec 26 07:49:04 GMT+0000
// 2026".
std::string dateText();

double random();                     // uniform in [0, 1)
void setRandom(double (*source)());  // nullptr: the real one again

// While one lives, time stands still until it is advanced; timers run on the way, each at its own time. Sounds
// loaded meanwhile are not heard, and pass by this time.
class TestClock {
 public:
  explicit TestClock(std::int64_t now = 10000);
  ~TestClock();
  TestClock(const TestClock&) = delete;
  TestClock& operator=(const TestClock&) = delete;

  static bool exists();  // on any thread

  void advance(std::int64_t ms);
  void set(std::int64_t now);  // without running timers
};

}  // namespace platform
