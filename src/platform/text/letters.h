#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

char32_t toLower(char32_t letter);  // of any script; a character without a small form stays

// A text in another character set, such as "shift_jis", with "?" for what that lacks. None when nobody knows the set.
std::optional<std::string> toCharSet(std::string_view text, const std::string& charSet);

}  // namespace platform
