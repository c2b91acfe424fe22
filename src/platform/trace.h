#pragma once

#include <string_view>

namespace platform {

// A diagnostic line for developers, on standard error. Never a secret and nothing that the player must read.
void trace(std::string_view line);
void setTrace(void (*taker)(std::string_view));  // instead of standard error; nullptr: that again

}  // namespace platform
