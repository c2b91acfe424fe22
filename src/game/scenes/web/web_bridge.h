#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

// How the client's own pages talk to it: a script goes to "parameter=…" or "parameter_code=…", which the web view's
// scene catches before anything is fetched.
namespace WebBridge {

std::string rewrite(std::string html);  // makes those places whole addresses, on the host that is never fetched

struct Request {
  std::optional<int> campaign;  // counted from 1
  bool goesBack = false;        // to the list of campaigns
  std::optional<std::string> code;
};
Request read(std::string_view location);

using Handler = std::function<bool(const Request&)>;  // true: it is done, and the page does not go there

}  // namespace WebBridge
