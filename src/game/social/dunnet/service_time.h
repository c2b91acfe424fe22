#pragma once

#include <ctime>
#include <optional>
#include <string_view>

// The service writes moments as "2026-12-27 18:05:33" or "2027-1-3 8:05:33", by the clock of the device.
namespace ServiceTime {

std::optional<std::time_t> read(std::string_view text);  // none for a text that is no such moment; it may lack seconds
std::string_view toMinutes(std::string_view text);       // without its seconds

}  // namespace ServiceTime
