/*
 * Parses JSON after a scan of the raw text has ruled out too much nesting.
 */
#include "base/json.h"

#include <nlohmann/json.hpp>

namespace {

bool isTooDeep(std::string_view text) {
  int depth = 0;
  bool isQuoted = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char letter = text[i];
    // Brackets in a string don't count; a backslash there skips the next letter, so an escaped
    // quote doesn't end it.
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
