/*
 * Checks text helpers that count in UTF-16 units while the strings are UTF-8, then splitting and
 * filling by display width, replacing, character classes and two kinds of formatting. Number
 * digits and colour channels follow. Many cases fix peculiar results that callers may rely on, so
 * a change to a helper should keep them.
 */
#include "base/text/string_helper.h"

#include <gtest/gtest.h>

#include "base/maths/numbers.h"
#include "base/pictures/color_helper.h"

namespace {

using namespace qd_StringHelper;
using Pieces = std::vector<std::string>;

TEST(StringHelper, PlacesCountUnitsAndNeverCutACharacter) {
  // The emoji lies outside the basic plane and counts as two units: 1 + 1 + 1 + 2 = 5.
  EXPECT_EQ(unitLength("aé漢😀"), 5u);
  EXPECT_EQ(unitSubstr("aé漢😀b", 1, 2), "é漢");
  EXPECT_EQ(unitSubstr("aé漢😀b", 2, 2), "漢");  // only half of the next one is inside
  EXPECT_EQ(unitSubstr("a😀b", 3), "b");
  EXPECT_EQ(unitSubstr("ab", 5, 1), "");
  // Damaged bytes must count for something and must not swallow the letter behind them.
  for (std::string damaged : {"\xFF", "\xE3\x81", "\xC0\x80", "\xED\xA0\x80", "\xF8\x88\x80\x80\x80"})
    EXPECT_GE(unitLength(damaged + "a"), 2u) << damaged;

  std::string text;
  // The last one is half of a surrogate pair, which is no character and becomes the replacement
  // character.
  for (char32_t c : {U'a', U'é', U'漢', U'😀', char32_t(0xD800)}) appendCharacter(text, c);
  EXPECT_EQ(text, "aé漢😀\uFFFD");
}

TEST(StringHelper, WidthsDecideHowTextsAreSplitAndFilled) {
  // Width 1 covers ASCII below 0x7F and the half-width forms from ｢ to ﾞ, so their neighbours ｡
  // and ﾟ take 2. The emoji takes 4, 2 for each of its units.
  const struct {
    const char* text;
    int width;
  } widths[] = {{"abc", 3}, {"漢字だ", 6}, {"\x7F", 2}, {"｡", 2}, {"｢", 1}, {"ﾞ", 1}, {"ﾟ", 2}, {"😀", 4}, {"", 0}};
  for (auto& c : widths) EXPECT_EQ(GetByteSize(c.text), c.width) << c.text;

  // A piece is closed when the next character would exceed the width: after "ab" a wide one would
  // make 4 of 3. A character too wide for any piece still gets one, after an empty first piece,
  // and a width of 0 gives no pieces.
  EXPECT_EQ(SplitByByteSize("abcde", 2), (Pieces{"ab", "cd", "e"}));
  EXPECT_EQ(SplitByByteSize("ab漢字", 3), (Pieces{"ab", "漢", "字"}));
  EXPECT_EQ(SplitByByteSize("漢", 1), (Pieces{"", "漢"}));
  EXPECT_EQ(SplitByByteSize("a😀b", 4), (Pieces{"a", "😀", "b"}));
  EXPECT_EQ(SplitByByteSize("abc", 0), Pieces{});

  // Filling stops one short of the given width, so 5 gives 4 columns and 60 gives 59. An empty
  // filler adds nothing and must not loop.
  EXPECT_EQ(PadCharUntilFullBytes("ab", 5), "ab  ");
  EXPECT_EQ(PadCharUntilFullBytes("ab", 5, false), "  ab");
  EXPECT_EQ(PadCharUntilFullBytes("abcde", 5), "abcde");
  EXPECT_EQ(PadCharUntilFullBytes("ab", 60, false).size(), 59u);
  EXPECT_EQ(PadCharUntilFullBytes("ab", 60, false, ""), "ab");
}

// Replacing is repeated on its own result, "aab" to "ab" to "b", but a replacement that contains
// the search text is put in once, as with the dots.
TEST(StringHelper, ReplacingComesToAnEnd) {
  EXPECT_EQ(ReplaceAll("aab", "ab", "b"), "b");
  EXPECT_EQ(ReplaceAll("a  b    c", "  ", " "), "a b c");
  EXPECT_EQ(ReplaceAll("ba ab", "ab", "ba"), "ba ba");
  EXPECT_EQ(ReplaceAll("a.b.c", ".", ".."), "a..b..c");
  EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
  EXPECT_LT(ReplaceAll("abb", "ab", "bbaa").size(), 100u);  // goes on for ever by the letter
  EXPECT_EQ(ConvertIntoUniformCode("a\r\nb\nc"), "a\rb\rc");
  EXPECT_EQ(restoreNewlineBreak("a\r\nb\r"), "a\nb\r");
  // One occurrence is removed at most, as "//x" shows.
  EXPECT_EQ(TrimRight("a.b.", "."), "a.b");
  EXPECT_EQ(TrimRight("a.b", "."), "a.b");
  EXPECT_EQ(TrimLeft("//x", "/"), "/x");
}

TEST(StringHelper, CharacterClassesCompareTexts) {
  EXPECT_TRUE(isDigitNumber("") && isDigitNumber("-12") && !isDigitNumber("1a"));
  // Whole texts are compared with "0" and "9" in dictionary order: "123" lies between them, while
  // "99" sorts after "9". The minus is accepted besides.
  EXPECT_TRUE(isDigit("123") && !isDigit("99") && isDigit("-"));
  EXPECT_TRUE(isHexDigit("F") && !isHexDigit("G") && isAlpha("z") && !isAlpha("é"));
  EXPECT_TRUE(isASCII("é") && !isASCII("漢") && isUnicode("漢") && !isUnicode(""));
}

TEST(StringHelper, Formats) {
  EXPECT_EQ(formatString("{1}-{0}", {"a", "b"}), "b-a");
  // Inserted text is not searched again, so the "{1}" from the first argument stays, as do places
  // without an argument.
  EXPECT_EQ(formatString("{0} hits {1}, {2} {x} {", {"{1}", 2.5}), "{1} hits 2.5, {2} {x} {");

  // Differs from C in several ways: halves round away from zero (2.25 gives 2.3), zeros go in
  // front of the sign ("00-42"), and 0 with a precision fills with spaces. Missing arguments give
  // 0, NaN or undefined by conversion, and a lone percent at the end is dropped.
  const struct {
    std::string text, expected;
  } cases[] = {
      {qd_StringHelper::sprintf("%5.2f|%-4d|%#x|%X", {3.14159, 7, 255, 255}), " 3.14|7   |0xff|FF"},
      {qd_StringHelper::sprintf("%#06x", {255}), "0x00ff"},
      {qd_StringHelper::sprintf("%#X", {31}), "0X1F"},
      {qd_StringHelper::sprintf("%.3s", {"abcdef"}), "abc"},
      {qd_StringHelper::sprintf("%+.1f", {-0.25}), "-0.3"},
      {qd_StringHelper::sprintf("%.1f", {2.25}), "2.3"},
      {qd_StringHelper::sprintf("%.1f %.0f", {9.96, 99.5}), "10.0 100"},
      {qd_StringHelper::sprintf("%05.1f", {2.25}), "  2.3"},
      {qd_StringHelper::sprintf("%012f", {-2.25}), "000-2.250000"},
      {qd_StringHelper::sprintf("%05d", {-42}), "00-42"},
      {qd_StringHelper::sprintf("%5s[%-5s]%%", {"ab", "ab"}), "   ab[ab   ]%"},
      {qd_StringHelper::sprintf("%o %#o %u %c", {8, 8, -1, 65}), "10 010 4294967295 A"},
      {qd_StringHelper::sprintf("%d %d %d %f %s", {3.9, -3.9}), "3 -3 0 NaN undefined"},
      {qd_StringHelper::sprintf("50% of", {1}), "501f"},  // " o" is a conversion
      {qd_StringHelper::sprintf("100%", {1}), "100"},
  };
  for (auto& c : cases) EXPECT_EQ(c.text, c.expected);
}

TEST(NumberHelper, FixedDigitsAndCutDecimals) {
  const struct {
    std::uint32_t number;
    int digits;
    const char* text;
  } cases[] = {{5, 3, "005"}, {42, 3, "042"}, {1234, 3, "1234"}, {0, 3, "000"}, {0, 0, ""}, {7, 1, "7"}};
  // Digits are a minimum, so 1234 stays whole, and zero with no digits is an empty text.
  for (auto& c : cases) EXPECT_EQ(qd_NumberHelper::ToFixedDecimal(c.number, c.digits), c.text);
  EXPECT_DOUBLE_EQ(qd_NumberHelper::TrimDecimal(3.14159, 2), 3.14);
  EXPECT_EQ(qd_NumberHelper::TrimDecimal(2.999, 0), 2);
}

TEST(ColorHelper, ChannelsAreCutNotClamped) {
  EXPECT_EQ(qd_ColorHelper::Make(0x12, 0x34, 0x56), 0xFF123456u);
  // 256 keeps its low eight bits, which are 0. The fourth argument is alpha, 0xFF when left out.
  EXPECT_EQ(qd_ColorHelper::Make(256, 0, 0, 0), 0u);
  EXPECT_EQ(qd_ColorHelper::A(0xFF123456), 255);
}

}  // namespace
