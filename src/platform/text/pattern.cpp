/*
 * Compiles a regular expression with PCRE2 when a Pattern is made, and runs it in matches(). A bad
 * expression is traced and leaves no program, which ok() and matches() check.
 */
#include "platform/text/pattern.h"

// Must stand before the include, which picks the functions for 8-bit text by it.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include "platform/trace.h"

namespace {

std::uint32_t flag(char option) {
  switch (option) {
    case 'i':
      return PCRE2_CASELESS;
    case 'm':
      return PCRE2_MULTILINE;
    case 's':
      return PCRE2_DOTALL;
    case 'x':
      return PCRE2_EXTENDED;
    default:
      // Unknown letters are ignored.
      return 0;
  }
}

PCRE2_SPTR bytes(std::string_view text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

}  // namespace

// Owns the compiled code and the room for a match's result. Copies of a Pattern share both, and
// each match writes to that room, so they must not match in two threads at once.
struct platform::Pattern::Program {
  explicit Program(pcre2_code* compiled)
      : code(compiled), match(pcre2_match_data_create_from_pattern(compiled, nullptr)) {}
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;
  ~Program() {
    pcre2_match_data_free(match);
    pcre2_code_free(code);
  }
  pcre2_code* code;
  pcre2_match_data* match;
};

platform::Pattern::Pattern(std::string_view source, std::string_view options) : m_source(source), m_options(options) {
  // These bring PCRE2 close to ECMAScript: "$" does not match before a final line end, "[]" is a
  // class that matches nothing, and a reference to an unset group matches the empty text. Invalid
  // UTF-8 in the searched text does not make the match fail as a whole.
  std::uint32_t flags = PCRE2_UTF | PCRE2_MATCH_INVALID_UTF | PCRE2_DOLLAR_ENDONLY | PCRE2_ALT_BSUX |
                        PCRE2_ALLOW_EMPTY_CLASS | PCRE2_MATCH_UNSET_BACKREF;
  for (char option : options) flags |= flag(option);
  int error = 0;
  std::size_t place = 0;
  if (auto* code = pcre2_compile(bytes(m_source), m_source.size(), flags, &error, &place, nullptr)) {
    m_program = std::make_shared<const Program>(code);
    return;
  }
  char message[256] = "";
  pcre2_get_error_message(error, reinterpret_cast<PCRE2_UCHAR*>(message), sizeof message);
  trace("Bad pattern \"" + m_source + "\" at " + std::to_string(place) + ": " + message);
}

bool platform::Pattern::matches(std::string_view text) const {
  // No match and errors are both negative, so either gives false.
  return m_program && pcre2_match(m_program->code, bytes(text), text.size(), 0, 0, m_program->match, nullptr) >= 0;
}
