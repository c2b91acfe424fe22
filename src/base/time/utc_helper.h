#pragma once

#include <cmath>

#include "base/maths/numbers.h"
#include "base/time/time_helper.h"

// The server's time, and spans of it in the units that texts show. Everything is in seconds, and rounded down.
namespace qd_UTCHelper {

inline constexpr int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR, MONTH = 30 * DAY, YEAR = 365 * DAY;

inline double RemoteUTCSeconds() { return qd_TimeHelper::GetServerTimeStamp(); }
inline double RemoteHowlongUTCSeconds(double time) { return RemoteUTCSeconds() - time; }  // negative before it

inline int GetMinuteFromUTCSeconds(double span) { return kv_ToInt(std::floor(span / MINUTE)); }
inline int GetHourFromUTCSeconds(double span) { return kv_ToInt(std::floor(span / HOUR)); }
inline int GetDayFromUTCSeconds(double span) { return kv_ToInt(std::floor(span / DAY)); }
inline int GetMonthFromUTCSeconds(double span) { return kv_ToInt(std::floor(span / MONTH)); }
inline int GetYearFromUTCSeconds(double span) { return kv_ToInt(std::floor(span / YEAR)); }

}  // namespace qd_UTCHelper
