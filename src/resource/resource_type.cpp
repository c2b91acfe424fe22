/*
 * Translates type numbers to names and back through one table, whose index is the number.
 */
#include "resource/resource_type.h"

namespace {
constexpr std::string_view names[kv_ResourceType::END] = {
    "BITMAP", "TEXTURE",       "RAW_TEXTURE", "MATERIAL", "MOVIE",       "SOUND", "",     "MESHANI", "MODEL",
    "UI",     "MAP_COLLISION", "_DUMMY3",     "_DUMMY2",  "MATERIALSET", "EQUIP", "ICON", "SEQ_EFF2"};
}

std::uint32_t kv_ResourceType::toUint(std::string_view name) {
  if (name == "BEGIN") return BEGIN;
  if (name == "END") return END;
  // Type 6 has an empty name, which an empty request must not match.
  for (std::uint32_t type = 0; type < END; ++type)
    if (!name.empty() && names[type] == name) return type;
  return 0xFFFFFFFF;
}

// Names with a leading underscore go one way: "_DUMMY3" is read as 11, but 11 gives "".
std::string_view kv_ResourceType::toString(std::uint32_t type) {
  return IsValid(type) && !names[type].starts_with('_') ? names[type] : "";
}
