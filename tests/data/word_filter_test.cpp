/*
 * Checks the two sides of WordFilter: find, which looks past case and width of letters, and mask,
 * which replaces words only as they are written. Both use the word and replacement pairs given to
 * add.
 */
#include "data/tables/client/word_filter.h"

#include <gtest/gtest.h>

namespace {

std::string foundIn(const WordFilter& filter, std::string_view text) {
  const std::string* const word = filter.find(text);
  return word ? *word : "";
}

TEST(WordFilter, FindsAWordInEverySpelling) {
  WordFilter filter;
  // The list is expected at full width: the text is widened before the search, so the narrow
  // "plain" is not found even in its own spelling.
  for (const char* word : {"", "plain", "ＧＯＢ７", "ガパ", "ウ　", "é"}) filter.add(word, "");
  const struct {
    std::string_view text, word;
  } cases[] = {
      {"a plain PLAIN word", ""},
      {"ａ　ｐｌａｉｎ word", ""},
      {"xgob7", "ＧＯＢ７"},
      {"xGoB7!", "ＧＯＢ７"},
      {"ｇｏＢ7", "ＧＯＢ７"},
      {"gob 7", ""},
      {"ｶﾞﾊﾟ", "ガパ"},
      {"ガﾊﾟ", "ガパ"},
      {"ｶﾊﾟ", ""},
      {"ﾞｶﾞﾞﾟﾊﾟﾟ", "ガパ"},  // marks without a letter fall away
      {"ウｳﾞ", "ウ　"},      // there is no such letter at half width
      {"ウｱﾟ", "ウ　"},
      {"ｶﾞ･ﾊﾟ", ""},
      {"ÉTÉ", "é"},
      {"", ""},
      {"\xFF\xFEgob7\xC3", "ＧＯＢ７"},
  };
  for (const auto& [text, word] : cases) EXPECT_EQ(foundIn(filter, text), word) << text;
}

TEST(WordFilter, MasksEveryOccurrenceAsItIsWritten) {
  WordFilter filter;
  filter.add("", "nothing");
  filter.add("bog", "b*g");
  filter.add("ago", "ago");
  const struct {
    std::string_view text, masked;
    bool isSlang;
  } cases[] = {
      {"bog", " [ b*g ] ", true},
      {"a bogbog, Bog", "a  [ b*g ]  [ b*g ] , Bog", true},
      {"agoago", " [ ago ]  [ ago ] ", true},
      {"a b*g", "a b*g", true},
      {"ｂｏｇ", "ｂｏｇ", false},
      {"nothing", "nothing", false},
      {"", "", false},
  };
  for (const auto& [text, masked, isSlang] : cases) {
    // Starts with the wrong answer, so mask has to set it either way.
    bool slang = !isSlang;
    EXPECT_EQ(filter.mask(text, slang), masked);
    EXPECT_EQ(slang, isSlang) << text;
  }
  std::string long_;
  for (int i = 0; i < 20000; ++i) long_ += "bog";
  bool slang = false;
  // Three letters become nine: the replacement and three characters on each side.
  EXPECT_EQ(filter.mask(long_, slang).size(), 20000u * 9);
}

TEST(WordFilter, ReplacementsThatHoldWordsDoNotFillTheMemory) {
  WordFilter filter;
  // Replacing inside earlier replacements would multiply the text by 8 each time, up to 8 to the
  // power of 20.
  for (int i = 0; i < 20; ++i) filter.add("a", "aaaaaaaa");
  bool isSlang = false;
  EXPECT_LT(filter.mask("a", isSlang).size(), 1'000'000u);
}

}  // namespace
