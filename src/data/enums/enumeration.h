#pragma once

#include <concepts>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "data/records/place_index.h"

// Words that files write and the numbers that code compares. An enumeration is one line, with its words spelt exactly
// as the files spell them, and it is used like a plain enum:
//   KV_ENUM(ZoneType, None, Mission, HomeTown, MMOCity, Fishing);
//   if (zone.m_eZoneType == ZoneType::HomeTown) …
//   ZoneType::names().name(zone.m_eZoneType)
// NIL (-1) stands before the words and MAX (the last plus one) behind them, both on their own. A word that C++ keeps
// for itself takes a trailing underscore, which the files lack.

class kv_Names {
 public:
  kv_Names() = default;
  explicit kv_Names(std::string_view list, int unknown = -1);  // "None, Item, Fellow = 7, static_"

  // A name that stands already gets the new value. Of several names for one value the first is shown.
  void add(std::string_view name, int value);

  // Exact, with its case. A name that is not there gives -1 as in the rows of tables, or what the caller asks for.
  int value(std::string_view name) const { return value(name, m_unknown); }
  int value(std::string_view name, int unknown) const;
  int valueInAnyCase(std::string_view name) const;  // where all names are in capitals

  int unknown() const { return m_unknown; }
  kv_Names orElse(int unknown) const {  // the same names, where any other word has that value
    kv_Names names = *this;
    names.m_unknown = unknown;
    return names;
  }

  // Empty when the value has no name. No name is empty.
  std::string_view name(int value) const;

  int count() const { return int(m_entries.size()); }
  void forEach(auto&& use) const {  // in the order in which they were added: use(name, value)
    for (const Entry& entry : m_entries) use(text(entry), entry.value);
  }

 private:
  struct Entry {
    unsigned begin, size;
    int value;
  };
  std::string_view text(const Entry& entry) const { return {m_text.data() + entry.begin, entry.size}; }
  int place(std::string_view name) const;

  std::string m_text;
  std::vector<Entry> m_entries;
  kv_PlaceIndex m_byName;
  std::set<std::pair<int, int>> m_byValue;  // with its place: any number of names may share a value
  int m_unknown = -1;
  int m_max = -1;  // of an enumeration
};

// What has names is written by name in files: enumerations, and content ids with the names of their table.
template <class T>
concept kv_Named = std::same_as<decltype(T::names()), const kv_Names&>;

// It converts from and to int, and keeps a number that has no word.
#define KV_ENUM(Name, ...) KV_ENUM_UNKNOWN(-1, Name, __VA_ARGS__)

// The same, where a word that nobody knows reads as UNKNOWN.
#define KV_ENUM_UNKNOWN(UNKNOWN, Name, ...)               \
  struct Name {                                           \
    enum Word : int { NIL = -1, __VA_ARGS__, MAX };       \
    Word word;                                            \
    constexpr Name(int value = 0) : word(Word(value)) {}  \
    constexpr operator int() const { return word; }       \
    static const kv_Names& names() {                      \
      static const kv_Names names(#__VA_ARGS__, UNKNOWN); \
      return names;                                       \
    }                                                     \
  }
