/*
 * Records the words for which value() got the number that stands for unknown.
 */
#include "data/words.h"

void kv_Words::note(std::string_view member, std::string_view word, const kv_Names& names) {
  if (names.count() == 0) m_namesMissing = true;
  // The second argument comes back for a word that is not in the list, so an unknown word gives 0
  // and then 1, while a known one gives its own number twice.
  const bool known = names.value(word, 0) == names.value(word, 1);
  if (keepsUnknown && !known) unknown.push_back({row, std::string(member), std::string(word)});
}
