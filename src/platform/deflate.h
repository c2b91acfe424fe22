#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// Raw deflate data, without a header. May be called on any thread.
namespace platform {

std::string deflate(std::string_view bytes);

// Nothing when the data is damaged or holds more bytes than that: a few kilobytes can hold gigabytes.
inline constexpr std::size_t MOST_INFLATED = 256 << 20;
std::optional<std::string> inflate(std::string_view deflated, std::size_t most = MOST_INFLATED);

}  // namespace platform
