/*
 * Turns the list of an enumeration into lookups from word to number and back. The names stand end
 * to end in one text, into which the entries hold offsets; a hash index and an ordered set lead
 * from name and from value to an entry's place. A view that name() gave holds only until the next
 * add, which may move the text.
 */
#include "data/enums/enumeration.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

namespace {

std::uint32_t hashOf(std::string_view name) { return std::uint32_t(std::hash<std::string_view>()(name)); }

}  // namespace

kv_Names::kv_Names(std::string_view list, int unknown) : m_unknown(unknown), m_max(0) {
  while (!list.empty()) {
    std::string_view word = list.substr(0, list.find(','));
    list.remove_prefix(std::min(list.size(), word.size() + 1));
    word.remove_prefix(std::min(word.find_first_not_of(' '), word.size()));
    // m_max is the number for the next word and at the end MAX: "None, Item, Fellow = 7, static_"
    // gives 0, 1, 7, 8 and a MAX of 9.
    if (const auto sign = word.find('='); sign != word.npos) m_max = std::atoi(word.data() + sign + 1);
    word = word.substr(0, word.find_first_of(" ="));
    if (word.ends_with('_')) word.remove_suffix(1);
    add(word, m_max++);
  }
}

void kv_Names::add(std::string_view name, int value) {
  int at = place(name);
  if (at < 0) {
    at = count();
    m_entries.push_back({unsigned(m_text.size()), unsigned(name.size()), value});
    m_text += name;
    m_byName.add(hashOf(name), at);
  } else {
    // Without this the name would still be shown for its former number.
    m_byValue.erase({std::exchange(m_entries[std::size_t(at)].value, value), at});
  }
  m_byValue.emplace_hint(m_byValue.end(), value, at);
}

int kv_Names::place(std::string_view name) const {
  return m_byName.find(hashOf(name), [&](int at) { return text(m_entries[std::size_t(at)]) == name; });
}

int kv_Names::value(std::string_view name, int unknown) const {
  if (const int at = place(name); at >= 0) return m_entries[std::size_t(at)].value;
  // Real names come first; only an enumeration's list brings m_max to 0 or more.
  if (m_max >= 0 && name == "MAX") return m_max;
  if (m_max >= 0 && name == "NIL") return -1;
  return unknown;
}

int kv_Names::valueInAnyCase(std::string_view name) const {
  std::string capitals(name);
  for (char& c : capitals)
    if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
  return value(capitals);
}

std::string_view kv_Names::name(int value) const {
  // Pairs sort by value, then by place, so this finds the name added first.
  const auto first = m_byValue.lower_bound({value, 0});
  if (first == m_byValue.end() || first->first != value) return {};
  return text(m_entries[std::size_t(first->second)]);
}
