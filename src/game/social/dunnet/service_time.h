#pragma once

#include <ctime>
#include <optional>
#include <string_view>

// The service writes moments as "2026-12-27 18:05:33" or "2027-1-3 8:05:33", by the clock of the device.
namespace ServiceTime {

constexpr std::size_t MINUTES = 16;  // the length up to them

std::optional<std::time_t> read(std::string_view text);  // none for a text that is no such moment; it may lack seconds

}  // namespace ServiceTime
