/*
 * Makes coloured one-line chat text out of what people wrote, and shortens such text again.
 * Foreign text is cut, freed of line breaks and passed through kv_TextMarkup::plain before the
 * mark goes around it.
 */
#include "game/chat/chat_line.h"

#include <fmt/format.h>

#include "base/text/string_helper.h"
#include "ui/text/text_markup.h"

namespace ChatMarkup {
namespace {

constexpr std::size_t LONGEST = 200, SHORT = 19;  // in 16-bit units
constexpr std::size_t OPENING = 3;                // "{#4"

// These would begin a line that seems to be somebody else's.
bool breaksLine(char32_t letter) {
  return letter < U' ' || (letter >= 0x7F && letter <= 0x9F) || letter == 0x2028 || letter == 0x2029;
}

}  // namespace

std::string onOneLine(std::string_view foreign, std::size_t longest) {
  std::string line;
  for (std::string_view rest = qd_StringHelper::unitSubstr(foreign, 0, longest); !rest.empty();) {
    const char32_t letter = qd_StringHelper::takeCharacter(rest);
    qd_StringHelper::appendCharacter(line, breaksLine(letter) ? U' ' : letter);
  }
  return line;
}

std::string mark(int color, std::string_view foreign) {
  return fmt::format("{{#{}{}#}}", color, kv_TextMarkup::plain(onOneLine(foreign, LONGEST)));
}

std::string shown(std::string_view marked) { return kv_TextMarkup::read(marked, {}, {}).text; }

std::string shorten(std::string_view marked) {
  // Measured without marks, then escaped again because shown has undone that. The colour must be
  // one digit, as OPENING keeps three characters: 18 units stay whole, while 19 already get the
  // dots.
  const std::string text = shown(marked);
  if (qd_StringHelper::unitLength(text) < SHORT) return std::string(marked);
  return fmt::format("{}{}...#}}", marked.substr(0, OPENING),
                     kv_TextMarkup::plain(qd_StringHelper::unitSubstr(text, 0, SHORT)));
}

}  // namespace ChatMarkup
