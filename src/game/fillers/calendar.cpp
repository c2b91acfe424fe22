#include "game/fillers/calendar.h"

#include "data/constants/const_tids.h"
#include "game/scenes/panel.h"

std::tm localCalendar(std::time_t moment) {
  std::tm calendar{};
  localtime_r(&moment, &calendar);
  return calendar;
}

const std::string& weekdayName(const std::tm& day) {
  using T = kv_ConstTIDs;
  const std::uint32_t names[] = {T::LOGINBONUS_DATE_SUN, T::LOGINBONUS_DATE_MON, T::LOGINBONUS_DATE_TUS,
                                 T::LOGINBONUS_DATE_WEN, T::LOGINBONUS_DATE_THU, T::LOGINBONUS_DATE_FRI,
                                 T::LOGINBONUS_DATE_SAT};
  return qd_UIDataSettingHelper::localText(names[day.tm_wday]);
}
