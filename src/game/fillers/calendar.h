#pragma once

#include <ctime>
#include <string>

// Moments by the calendar and clock of the device.
std::tm localCalendar(std::time_t moment);
const std::string& weekdayName(const std::tm& day);
