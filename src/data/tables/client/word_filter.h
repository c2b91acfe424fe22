#pragma once

#include <string>
#include <string_view>
#include <vector>

// The words that players may not exchange, each with what is shown in its place. The list decides by its spelling what
// a word does: one in full-width letters and katakana stops a text from being sent, however that spells it, and one in
// plain letters is only masked.
class WordFilter {
 public:
  static WordFilter fromFile(std::string_view path);  // empty, and a line in the log, when it cannot be read

  void add(std::string_view word, std::string_view replacement);  // an empty word is none

  const std::string* find(std::string_view text) const;  // the first word of the list in it; null for none
  std::string mask(std::string_view text, bool& isSlang) const;

 private:
  struct Word {
    std::string word, small, replacement;
  };
  std::vector<Word> m_words;
};
