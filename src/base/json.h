#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string_view>

// All JSON is parsed here, since copying, comparing and printing a value take stack for each of its levels. For source
// files only, which include <nlohmann/json.hpp> themselves.

constexpr int kv_MAX_JSON_DEPTH = 64;

// Never throws. A text that is no JSON, or has more lists and objects inside each other than the limit, gives a value
// that is_discarded().
nlohmann::json kv_ParseJson(std::string_view text);
