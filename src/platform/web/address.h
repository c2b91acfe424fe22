#pragma once

#include <string>

// The addresses that pages name.
namespace platform::web {

inline constexpr int MOST_REDIRECTS = 10;

// A reference that has a scheme, or no base, stays as it is.
std::string resolve(const std::string& base, const std::string& reference);

bool isBridge(const std::string& address);
// As it goes into a request. Empty for the bridge, and for all that is not http or https.
std::string fetchable(const std::string& address);

}  // namespace platform::web
