#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "data/enums/enumeration.h"

// Turns the words of a file into their numbers and notes what it did not know.
class kv_Words {
 public:
  // Of a small table: with a place, "AllianceTable.csv row 3", the log tells at once which of its words nobody knows.
  explicit kv_Words(std::string place = "") : m_place(std::move(place)) {}

  int value(std::string_view member, std::string_view word, const kv_Names& names) {
    const int value = names.value(word);
    if (value == names.unknown()) note(member, word, names);
    return value;
  }

  // Those of a table that was not there, or null. Nothing that was read with them can be used.
  const kv_Names* missingNames() const { return m_missingNames; }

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
  std::string m_place;
  const kv_Names* m_missingNames = nullptr;
};
