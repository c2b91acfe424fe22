#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Base64 {

std::string encode(std::string_view bytes);        // standard alphabet, "=" at the end
std::string encodeForUrl(std::string_view bytes);  // nothing in it needs an escape in a web address

// Nothing when the text is no Base64. The alphabet for web addresses ("-" and "_") and a missing "=" are understood.
std::optional<std::string> decode(std::string_view text);

}  // namespace Base64
