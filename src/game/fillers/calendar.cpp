/*
 * Turns moments into calendar days, either as a UTC text or as local calendar fields, whose
 * weekday then picks a localized name.
 */
#include "game/fillers/calendar.h"

#include <fmt/chrono.h>

#include "data/constants/const_tids.h"
#include "game/scenes/panel.h"

std::string utcDate(std::time_t moment) {
  const std::tm day = fmt::gmtime(moment);
  // std::tm counts years from 1900 and months from 0, so 126 and 11 become 2026 and 12. Nothing is
  // padded.
  return fmt::format("{}/{}/{}", day.tm_year + 1900, day.tm_mon + 1, day.tm_mday);
}

std::tm localCalendar(std::time_t moment) {
  std::tm calendar{};
  localtime_r(&moment, &calendar);
  return calendar;
}

const std::string& weekdayName(const std::tm& day) {
  using T = kv_ConstTIDs;
  // Ordered like tm_wday, where Sunday is 0.
  const std::uint32_t names[] = {T::LOGINBONUS_DATE_SUN, T::LOGINBONUS_DATE_MON, T::LOGINBONUS_DATE_TUS,
                                 T::LOGINBONUS_DATE_WEN, T::LOGINBONUS_DATE_THU, T::LOGINBONUS_DATE_FRI,
                                 T::LOGINBONUS_DATE_SAT};
  return qd_UIDataSettingHelper::localText(names[day.tm_wday]);
}
