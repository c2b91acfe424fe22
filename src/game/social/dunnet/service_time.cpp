/*
 * Turns the service's written moments into a time_t and shortens them for display; both functions
 * accept numbers with one digit or two.
 */
#include "game/social/dunnet/service_time.h"

#include <algorithm>
#include <cstdio>
#include <string>

std::optional<std::time_t> ServiceTime::read(std::string_view text) {
  std::tm calendar{};
  const int fields =
      std::sscanf(std::string(text).c_str(), "%4d%*c%2d%*c%2d%*c%2d%*c%2d%*c%2d", &calendar.tm_year, &calendar.tm_mon,
                  &calendar.tm_mday, &calendar.tm_hour, &calendar.tm_min, &calendar.tm_sec);
  if (fields < 5) return std::nullopt;
  // The tm structure counts years from 1900 and months from 0, so 2026-12 becomes 126 and 11. The
  // negative tm_isdst lets mktime find out whether summer time applies.
  calendar.tm_year -= 1900;
  --calendar.tm_mon;
  calendar.tm_isdst = -1;
  return std::mktime(&calendar);
}

std::string_view ServiceTime::toMinutes(std::string_view text) {
  constexpr std::size_t LONGEST = 16;
  // The second colon starts the seconds: "2027-1-3 8:05:33" is cut at 13 to "2027-1-3 8:05".
  // Without one, find gives npos and the limit of 16 applies. The result points into the caller's
  // text.
  const std::size_t seconds = text.find(':', text.find(':') + 1);
  return text.substr(0, std::min(seconds, LONGEST));
}
