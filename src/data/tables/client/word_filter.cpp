/*
 * Keeps a list of unwanted words and checks texts against it in two ways. find folds the text to
 * small full-width letters and looks for the lower-cased word in it, so a listed word with plain
 * Latin letters or digits cannot match there. mask looks for the word exactly as listed and puts
 * the bracketed replacement in its place. Both go through the words in the order in which add took
 * them.
 */
#include "data/tables/client/word_filter.h"

#include "base/text/string_helper.h"
#include "data/tables/client/client_rows.h"
#include "platform/text/letters.h"

namespace {

constexpr std::size_t WORD = 1, REPLACEMENT = 3;  // among the cells of a row

constexpr char32_t VOICED = U'\uFF9E', SEMI_VOICED = U'\uFF9F', BLANK = U'\u3000';
// What the half-width katakana stand for, in their order from U+FF61 on.
constexpr char32_t FIRST_KATAKANA = U'\uFF61', MIDDLE_DOT = U'\uFF65';
constexpr std::u32string_view KATAKANA =
    U"。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリ"
    U"ルレロワン";

bool isMark(char32_t letter) { return letter == VOICED || letter == SEMI_VOICED; }
bool isIn(char32_t letter, char32_t first, char32_t last) { return letter >= first && letter <= last; }
bool isHalfKatakana(char32_t letter) { return isIn(letter, FIRST_KATAKANA, VOICED - 1) && letter != MIDDLE_DOT; }

// A mark follows its letter as a character of its own. In Unicode, the full-width letters stand before their voiced
// forms.
char32_t toFullKatakana(char32_t letter, char32_t mark) {
  // The letter must have passed isHalfKatakana, or the index leaves the table. ｶ is 21 places
  // after U+FF61 and gives カ; a voiced mark adds 1 for ガ. ﾊ with a semi-voiced mark gives ハ + 2 =
  // パ.
  const char32_t full = KATAKANA[letter - FIRST_KATAKANA];
  const bool isKaToTo = isIn(letter, U'ｶ', U'ﾄ'), isHaToHo = isIn(letter, U'ﾊ', U'ﾎ');
  if (mark == VOICED) return isKaToTo || isHaToHo ? full + 1 : BLANK;
  if (mark == SEMI_VOICED) return isHaToHo ? full + 2 : BLANK;
  return full;
}

char32_t toFullLatin(char32_t letter) {
  const bool isLatin = isIn(letter, U'a', U'z') || isIn(letter, U'A', U'Z') || isIn(letter, U'0', U'9');
  // Both blocks have the same order, so a fixed distance is enough: U+0061 - U+0021 + U+FF01 =
  // U+FF41 for "a".
  return isLatin ? letter - U'!' + U'！' : letter;
}

std::string lowerCase(std::string_view text) {
  std::string small;
  while (!text.empty())
    qd_StringHelper::appendCharacter(small, platform::toLower(qd_StringHelper::takeCharacter(text)));
  return small;
}

// The one spelling in which texts are compared: small, and all at full width.
std::string fold(std::string_view text) {
  std::string folded;
  while (!text.empty()) {
    const char32_t letter = platform::toLower(qd_StringHelper::takeCharacter(text));
    // A mark that no half-width letter has taken up is dropped.
    if (isMark(letter)) continue;
    if (!isHalfKatakana(letter)) {
      qd_StringHelper::appendCharacter(folded, toFullLatin(letter));
      continue;
    }
    std::string_view rest = text;
    const char32_t next = rest.empty() ? 0 : qd_StringHelper::takeCharacter(rest);
    // The next character is used up only if it is a mark; otherwise the loop takes it as a letter
    // of its own.
    if (isMark(next)) text = rest;
    qd_StringHelper::appendCharacter(folded, toFullKatakana(letter, next));
  }
  return folded;
}

bool contains(std::string_view text, std::string_view word) { return text.find(word) != text.npos; }

// A list in which words stand in each other's replacements would let a text grow without end.
constexpr std::size_t LONGEST = 1 << 18;

std::string replaceEach(std::string_view text, std::string_view word, std::string_view replacement) {
  std::string result;
  // The word must not be empty, or the text would never get shorter; add refuses such words.
  // Replacements go into the result and are not searched again in this call. Once the limit is
  // reached, the rest is appended as it is.
  for (std::size_t at; result.size() + text.size() < LONGEST && (at = text.find(word)) != text.npos;
       text.remove_prefix(at + word.size()))
    result.append(text.substr(0, at)).append(replacement);
  return result.append(text);
}

}  // namespace

WordFilter WordFilter::fromFile(std::string_view path) {
  WordFilter filter;
  const kv_Content content = kv_OpenClientTable(path);
  if (!content.csv) return filter;
  for (unsigned row = kv_CSV::SKIP_ROW; row < content.csv->GetRowCount(); ++row) {
    const std::vector<std::string_view> cells = content.csv->GetTokens(int(row));
    // A row with two or three cells gets an empty replacement, and a shorter one is skipped.
    if (cells.size() > WORD) filter.add(cells[WORD], cells.size() > REPLACEMENT ? cells[REPLACEMENT] : "");
  }
  return filter;
}

void WordFilter::add(std::string_view word, std::string_view replacement) {
  if (!word.empty()) m_words.push_back({std::string(word), lowerCase(word), std::string(replacement)});
}

// The result points into m_words, so a later add may leave it dangling.
const std::string* WordFilter::find(std::string_view text) const {
  const std::string folded = fold(text);
  for (const Word& entry : m_words)
    if (contains(folded, entry.small)) return &entry.word;
  return nullptr;
}

std::string WordFilter::mask(std::string_view text, bool& isSlang) const {
  std::string masked(text);
  isSlang = false;
  for (const Word& entry : m_words) {
    // Each word is looked for in what the earlier ones left, so it can also match inside their
    // replacements.
    if (contains(masked, entry.word)) masked = replaceEach(masked, entry.word, " [ " + entry.replacement + " ] ");
    isSlang |= contains(masked, entry.replacement);
  }
  return masked;
}
