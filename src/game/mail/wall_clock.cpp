/*
 * Adds the zone's offset to UTC: at UTC+9, 0 becomes 32400.
 */
#include "game/mail/wall_clock.h"

#include <ctime>

int wallClockSeconds() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  return int(now + local.tm_gmtoff);
}
