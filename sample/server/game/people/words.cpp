/*
 * Measures and judges the text that players type, first for length and then, for names, against a
 * list of forbidden words.
 */
#include "server/game/people/words.h"

#include <array>
#include <cctype>

#include "base/text/string_helper.h"
#include "data/constants/const_vars.h"
#include "server/game/refusals.h"

// The client's chat reads the last as commands and marks.
constexpr std::array FORBIDDEN = {"admin", "gamemaster", "sheriff", "$", "{", "}", "#"};

bool fits(std::string_view text, int longest) { return int(qd_StringHelper::unitLength(text)) <= longest; }

bool canBeSaid(std::string_view line) { return fits(line, kv_ConstVars::CHATTINGMGR_CHAT_MESSAGE_MAX); }

std::string lowerCase(std::string text) {
  for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
  return text;
}

NameVerdict judgeName(const std::string& name, int longest) {
  if (name.find_first_not_of(" \t\r\n") == std::string::npos) return {NAME_EMPTY};
  if (!fits(name, longest)) return {NAME_TOO_LONG};
  // The search is for substrings without regard to case, so Badminton is refused because it
  // contains admin, and the word goes back with the verdict.
  for (const std::string word : FORBIDDEN)
    if (lowerCase(name).find(word) != std::string::npos) return {NAME_FORBIDDEN, word};
  return {};
}
