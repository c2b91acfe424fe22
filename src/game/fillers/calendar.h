#pragma once

#include <ctime>
#include <string>

std::string utcDate(std::time_t moment);  // "2026/12/27"

// Moments by the calendar and clock of the device.
std::tm localCalendar(std::time_t moment);
const std::string& weekdayName(const std::tm& day);
