#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string_view>
#include <vector>

// All JSON is parsed here, since copying, comparing and printing a value take stack for each of its levels. For source
// files only, which include <nlohmann/json.hpp> themselves.

constexpr int kv_MAX_JSON_DEPTH = 64;

// Never throws. A text that is no JSON, or has more lists and objects inside each other than the limit, gives a value
// that is_discarded().
nlohmann::json kv_ParseJson(std::string_view text);

// What an answer from outside may lack: null, 0 and no elements for what is absent or of another kind.
const nlohmann::json& kv_JsonMember(const nlohmann::json& object, const char* name);
int kv_JsonNumber(const nlohmann::json& value);
const std::vector<nlohmann::json>& kv_JsonElements(const nlohmann::json& value);
