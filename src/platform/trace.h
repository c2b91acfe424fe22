#pragma once

#include <fmt/core.h>

#include <string_view>

namespace platform {

// A diagnostic line for developers, on standard error. Never a secret and nothing that the player must read.
void trace(std::string_view line);
void vtrace(fmt::string_view format, fmt::format_args values);
template <class First, class... More>
void trace(fmt::format_string<First, More...> format, First&& first, More&&... more) {
  vtrace(format, fmt::make_format_args(first, more...));
}
void setTrace(void (*taker)(std::string_view));  // instead of standard error; nullptr: that again

}  // namespace platform
