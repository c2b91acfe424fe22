/*
 * Parses JSON after a quick scan for its depth, and reads members, numbers and lists from the
 * result with a fallback for what is absent or of another kind.
 */
#include "base/text/json.h"

#include <nlohmann/json.hpp>

#include "base/maths/numbers.h"

namespace {

bool isTooDeep(std::string_view text) {
  int depth = 0;
  bool isQuoted = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char letter = text[i];
    // Brackets inside quotes don't count, and a backslash there skips the next character, so an
    // escaped quote doesn't end the string.
    if (letter == '"') isQuoted = !isQuoted;
    else if (isQuoted) i += letter == '\\';
    else if (letter == '[' || letter == '{') ++depth;
    else if (letter == ']' || letter == '}') --depth;
    if (depth > kv_MAX_JSON_DEPTH) return true;
  }
  return false;
}

}  // namespace

nlohmann::json kv_ParseJson(std::string_view text) {
  if (isTooDeep(text)) return nlohmann::json(nlohmann::json::value_t::discarded);
  return nlohmann::json::parse(text, nullptr, false);
}

const nlohmann::json& kv_JsonMember(const nlohmann::json& object, const char* name) {
  // Static, so that the reference handed out stays valid after the call.
  static const nlohmann::json none;
  return object.contains(name) ? object[name] : none;
}

int kv_JsonNumber(const nlohmann::json& value) { return value.is_number() ? kv_ToInt(value.get<double>()) : 0; }

const std::vector<nlohmann::json>& kv_JsonElements(const nlohmann::json& value) {
  static const std::vector<nlohmann::json> none;
  return value.is_array() ? value.get_ref<const nlohmann::json::array_t&>() : none;
}
