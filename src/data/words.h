#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/enumeration.h"

// Turns the words of a file into their numbers and notes what it did not know.
class kv_Words {
 public:
  int value(std::string_view member, std::string_view word, const kv_Names& names) {
    const int value = names.value(word);
    if (value == names.unknown()) note(member, word, names);
    return value;
  }

  // Names of a table that was not there: nothing that was read with them can be used.
  bool namesMissing() const { return m_namesMissing; }

  // For developers' checks: every word that no list knows, with its place. An empty cell is one too: it reads as -1.
  struct Unknown {
    int row;
    std::string member, word;
  };
  std::vector<Unknown> unknown;
  static inline bool keepsUnknown = false;  // set it before tables load
  int row = 0;

 private:
  void note(std::string_view member, std::string_view word, const kv_Names& names);
  bool m_namesMissing = false;
};
