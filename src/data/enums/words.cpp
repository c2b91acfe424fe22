#include "data/enums/words.h"

#include "platform/trace.h"

void kv_Words::note(std::string_view member, std::string_view word, const kv_Names& names) {
  if (names.count() == 0) m_missingNames = &names;
  if (!keepsUnknown && m_place.empty()) return;
  if (names.value(word, 0) == names.value(word, 1)) return;  // it is known, and the unknown ones read like it
  if (!m_place.empty() && !word.empty()) platform::trace("{}: {} \"{}\" is unknown", m_place, member, word);
  if (keepsUnknown) unknown.push_back({row, std::string(member), std::string(word)});
}
