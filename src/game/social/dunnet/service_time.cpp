#include "game/social/dunnet/service_time.h"

#include <algorithm>
#include <charconv>

std::optional<std::time_t> ServiceTime::read(std::string_view text) {
  bool isWhole = true;
  const auto number = [&](std::size_t begin, std::size_t length) {
    int value = 0;
    const char* const last = text.data() + std::min(begin + length, text.size());
    isWhole = isWhole && begin < text.size() && std::from_chars(text.data() + begin, last, value).ptr == last;
    return value;
  };
  std::tm calendar{};
  calendar.tm_year = number(0, 4) - 1900;
  calendar.tm_mon = number(5, 2) - 1;
  calendar.tm_mday = number(8, 2);
  calendar.tm_hour = number(11, 2);
  calendar.tm_min = number(14, 2);
  if (text.size() > MINUTES) calendar.tm_sec = number(17, 2);
  calendar.tm_isdst = -1;
  if (!isWhole) return std::nullopt;
  return std::mktime(&calendar);
}
