/*
 * Reads and writes UTF-8 one character at a time and builds on that: lengths in 16-bit units,
 * screen widths, replacing, splitting, padding and formatting. takeCharacter shortens the view it
 * is given, so loops run until the view is empty, and damaged input still moves them on.
 * formatString puts arguments in by number, while sprintf takes them in order, reads each
 * conversion into a Conversion and has converted build the filled text.
 */
#include "base/text/string_helper.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/maths/numbers.h"

namespace qd_StringHelper {

namespace {

int units(char32_t character) { return character > 0xFFFF ? 2 : 1; }

int width(char32_t character) {
  const bool narrow = character < 0x7F || (character > 0xFF61 && character < 0xFF9F);
  return narrow ? 1 : 2 * units(character);
}

char32_t first(std::string_view text) { return takeCharacter(text); }

// Goes through the text once and never looks again at what it put in. An empty "from" must be kept
// out by the caller: it would be found at 0 forever.
std::string replaced(std::string_view text, std::string_view from, std::string_view to) {
  std::string result;
  for (std::size_t at; (at = text.find(from)) != text.npos; text.remove_prefix(at + from.size()))
    result += std::string(text.substr(0, at)).append(to);
  return result.append(text);
}

}  // namespace

char32_t takeCharacter(std::string_view& text) {
  constexpr char32_t damaged = 0xFFFD;
  const auto lead = std::uint8_t(text[0]);
  // The lead byte goes alone. When what follows turns out damaged, nothing more is taken, so
  // reading resumes at the very next byte.
  text.remove_prefix(1);
  if (lead < 0x80) return lead;
  const std::size_t more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
  if (lead < 0xC2 || lead > 0xF4 || text.size() < more) return damaged;
  // Keeps the payload of the lead byte: 5, 4 or 3 bits for 1, 2 or 3 following bytes.
  char32_t character = lead & (0x3F >> more);
  for (std::size_t i = 0; i < more; ++i) {
    if ((text[i] & 0xC0) != 0x80) return damaged;
    character = character << 6 | (text[i] & 0x3F);
  }
  constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
  // Refuses forms longer than needed, halves of surrogate pairs (0xD800 to 0xDFFF) and what lies
  // past the end of Unicode. The bytes E0 80 80 give 0, which is below 0x800.
  if (character < smallest[more] || character > 0x10FFFF || (character & ~0x7FFu) == 0xD800) return damaged;
  text.remove_prefix(more);
  return character;
}

void appendCharacter(std::string& text, char32_t character) {
  if (character > 0x10FFFF || (character & ~0x7FFu) == 0xD800) character = 0xFFFD;
  if (character < 0x80) {
    text += char(character);
    return;
  }
  const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  // The shift leaves 0xC0, 0xE0 or 0xF0 to mark the length. U+20AC has two following bytes and
  // gives E2 82 AC.
  text += char((0xF0 << (3 - more) & 0xFF) | character >> 6 * more);
  for (int i = more; i-- > 0;) text += char(0x80 | (character >> 6 * i & 0x3F));
}

void mend(std::string& text) {
  bool isDamaged = false;
  // Looks first, so that an intact text is not rebuilt. A U+FFFD that was there before counts as
  // damage, too, and is written back unchanged.
  for (std::string_view rest = text; !rest.empty() && !isDamaged;) isDamaged = takeCharacter(rest) == 0xFFFD;
  if (!isDamaged) return;
  std::string whole;
  for (std::string_view rest = text; !rest.empty();) appendCharacter(whole, takeCharacter(rest));
  text = std::move(whole);
}

std::size_t unitLength(std::string_view text) {
  std::size_t length = 0;
  while (!text.empty()) length += std::size_t(units(takeCharacter(text)));
  return length;
}

// A start inside a two-unit character skips all of it, while the end still counts from the start
// asked for: of a two-unit emoji and "ab", start 1 and length 2 give "a".
std::string_view unitSubstr(std::string_view text, std::size_t start, std::size_t length) {
  std::size_t place = 0;
  while (!text.empty() && place < start) place += std::size_t(units(takeCharacter(text)));
  // The default length is npos, and adding the start to it would wrap round.
  const std::size_t end = length > std::string_view::npos - start ? std::string_view::npos : start + length;
  std::string_view rest = text;
  while (!rest.empty()) {
    std::string_view after = rest;
    place += std::size_t(units(takeCharacter(after)));
    if (place > end) break;
    rest = after;
  }
  return text.substr(0, text.size() - rest.size());
}

bool IsHaveTokens(std::string_view text, std::span<const std::string_view> tokens) {
  return std::ranges::any_of(tokens, [&](auto token) { return text.find(token) != text.npos; });
}

std::string_view TrimRight(std::string_view text, std::string_view token) {
  return text.ends_with(token) ? text.substr(0, text.size() - token.size()) : text;
}

std::string_view TrimLeft(std::string_view text, std::string_view token) {
  return text.starts_with(token) ? text.substr(token.size()) : text;
}

// What a replacement forms together with its neighbours is replaced, too, as long as that comes to an end.
std::string ReplaceAll(std::string input, std::string_view str, std::string_view replace) {
  if (str.empty()) return input;
  // Where the replacement contains what is sought, looking again would never end, so a single pass
  // is made.
  if (replace.find(str) != replace.npos) return replaced(input, str, replace);
  // A longer replacement can form new matches forever while the text grows, so the count is
  // limited to the bytes of the input. Others come to an end by themselves.
  std::size_t left = replace.size() > str.size() ? input.size() : std::string::npos;
  for (std::size_t at = 0; left > 0 && (at = input.find(str, at)) != input.npos; --left) {
    input.replace(at, str.size(), replace);
    // Steps back far enough to catch a match that begins before the seam: removing "ab" from
    // "aabb" leaves "ab", then nothing.
    at -= std::min(at, str.size() - 1);
  }
  return input;
}

std::string restoreNewlineBreak(std::string_view text) { return replaced(text, CRLF, LF); }

// CR LF goes first; otherwise its LF would become a second CR.
std::string ConvertIntoUniformCode(std::string_view text) { return replaced(replaced(text, CRLF, CR), LF, CR); }

std::string Taps(int howmany) { return std::string(std::size_t(std::max(howmany, 0)), '\t'); }

bool isAlpha(std::string_view c) { return ("A" <= c && c <= "Z") || ("a" <= c && c <= "z"); }
bool isDigit(std::string_view c) { return c == "-" || ("0" <= c && c <= "9"); }
bool isHexDigit(std::string_view c) { return isDigit(c) || ("A" <= c && c <= "F") || ("a" <= c && c <= "f"); }
bool isASCII(std::string_view c) { return !c.empty() && first(c) <= 0xFF; }
bool isUnicode(std::string_view c) { return !c.empty() && first(c) > 0xFF; }

bool isDigitNumber(std::string_view text) { return text.find_first_not_of("-0123456789") == text.npos; }

bool isOneByte(std::string_view c) { return !c.empty() && width(first(c)) == 1; }

int GetByteSize(std::string_view text) {
  int size = 0;
  while (!text.empty()) size += width(takeCharacter(text));
  return size;
}

std::vector<std::string> SplitByByteSize(std::string_view text, int maxByteSize) {
  std::vector<std::string> pieces;
  if (maxByteSize < 1) return pieces;
  std::string piece;
  for (int size = 0; !text.empty();) {
    const std::string_view before = text;
    const int added = width(takeCharacter(text));
    // The piece is closed before the character that would not fit: "abc" with a maximum of 2 gives
    // "ab" and "c".
    if (size + added > maxByteSize) pieces.push_back(std::exchange(piece, "")), size = 0;
    piece += before.substr(0, before.size() - text.size());
    size += added;
  }
  if (!piece.empty()) pieces.push_back(std::move(piece));
  return pieces;
}

std::string PadCharUntilFullBytes(std::string_view text, int maxByteSize, bool isLeftAlign,
                                  std::string_view paddingChar) {
  const int padding = GetByteSize(paddingChar);
  std::string fill;
  // A padding without width would loop forever, so it adds nothing. One that is 2 wide takes a
  // text of 3 up to 7 for a maximum of 8.
  for (int size = GetByteSize(text); padding > 0 && size + padding < maxByteSize; size += padding) fill += paddingChar;
  return isLeftAlign ? std::string(text) + fill : fill + std::string(text);
}

Argument::Argument(std::string_view value) : text(value), number(kv_TextNumber(value)) {}
Argument::Argument(double value, bool) : text(kv_NumberText(value)), number(value) {}

std::string formatString(std::string_view format, std::initializer_list<Argument> arguments) {
  std::string result;
  while (!format.empty()) {
    std::size_t end = 1, index = 0;
    for (; format[0] == '{' && end < format.size() && isDigitNumber(format.substr(end, 1)); ++end) {
    }
    const std::string_view digits = format.substr(1, end - 1);
    index = std::size_t(kv_ToUint(kv_TextNumber(digits)));
    // The digits must be the plain form of the index: "{01}" and "{-1}" stay as they are, as does
    // a number that has no argument.
    const bool placeholder =
        end > 1 && format.substr(end, 1) == "}" && index < arguments.size() && digits == std::to_string(index);
    result += placeholder ? std::string_view(arguments.begin()[index].text) : format.substr(0, 1);
    format.remove_prefix(placeholder ? end + 1 : 1);
  }
  return result;
}

namespace {

struct Conversion {
  std::string flags, widthText, precisionText;
  bool has(char flag) const { return flags.find(flag) != flags.npos; }
  // The limit keeps a huge width or precision from asking for as much memory.
  static int value(std::string_view text) { return std::clamp(kv_ToInt(kv_TextNumber(text)), 0, 10000); }
  int width() const { return value(widthText); }
  // A point with nothing behind it counts as no precision.
  int precision(int otherwise) const { return precisionText.empty() ? otherwise : value(precisionText); }
  bool zeroFilled() const { return has('0') && !has('-') && precisionText.empty(); }

  std::string filled(const std::string& text, bool zeros) const {
    const std::size_t missing = std::size_t(std::max(width() - int(unitLength(text)), 0));
    if (has('-')) return text + std::string(missing, ' ');
    return std::string(missing, zeros ? '0' : ' ') + text;
  }
  std::string digits(const std::string& text) const {
    return std::string(std::size_t(std::max(precision(0) - int(text.size()), 0)), '0') + text;
  }
  std::string_view sign(bool negative) const { return negative ? "-" : has('+') ? "+" : ""; }
};

// Half up by size, from the exact decimal value.
std::string fixedText(double value, int precision) {
  if (!std::isfinite(value)) return kv_NumberText(value);
  // A double has at most 1074 decimals, so 1100 show it exactly, and there is always a digit
  // behind a precision of up to 1000.
  std::string digits = fmt::format("{:.1100f}", value);
  const std::size_t point = digits.find('.'), end = point + 1 + std::size_t(std::min(precision, 1000));
  // That one digit decides: 0.125 to two places gives 0.13, but 1.005 gives 1.00, since it is
  // stored as slightly less.
  const bool up = digits[end] >= '5';
  digits.resize(precision == 0 ? point : end);
  std::size_t at = digits.size();
  // Carries to the left over nines and the point: 9.99 to one place becomes 10.0.
  for (bool carry = up; carry && at-- > 0;) {
    if (digits[at] == '.') continue;
    carry = digits[at] == '9';
    digits[at] = carry ? '0' : char(digits[at] + 1);
    if (carry && at == 0) digits.insert(0, "1");
  }
  return digits;
}

std::string hexText(const Conversion& c, std::uint32_t value) {
  const bool prefixed = c.has('#') && value != 0;
  std::string text = c.digits(fmt::format("{:x}", value));
  // The zeros go between prefix and digits: 255 with "%#06x" gives "0x00ff". The fill below then
  // finds the width reached.
  if (c.zeroFilled() && c.width() > 0)
    text.insert(0, std::size_t(std::max(c.width() - (prefixed ? 2 : 0) - int(text.size()), 0)), '0');
  return c.filled((prefixed ? "0x" : "") + text, false);
}

std::string converted(const Conversion& c, char kind, const Argument* argument) {
  // A missing argument counts as 0, as NAN for "f" and as "undefined" for "s".
  const double number = argument ? argument->number : kind == 'f' || kind == 'F' ? NAN : 0;
  switch (kind) {
    case 'd':
    case 'i': {
      // 64 bits, since the size of the lowest int doesn't fit into an int.
      const std::int64_t value = kv_ToInt(number);
      return c.filled(std::string(c.sign(value < 0)) + c.digits(std::to_string(std::abs(value))), c.zeroFilled());
    }
    case 'o': {
      const std::string octal = fmt::format("{:o}", kv_ToUint(number));
      return c.filled(c.digits(c.has('#') && octal != "0" ? "0" + octal : octal), c.zeroFilled());
    }
    case 'u':
      return c.filled(c.digits(std::to_string(kv_ToUint(number))), c.zeroFilled());
    case 'x':
      return hexText(c, kv_ToUint(number));
    case 'X': {
      std::string text = hexText(c, kv_ToUint(number));
      for (char& letter : text) letter = letter >= 'a' ? char(letter - 32) : letter;
      return text;
    }
    case 'f':
    case 'F': {
      std::string text = std::string(c.sign(number < 0)) + fixedText(std::abs(number), c.precision(6));
      if (c.has('#') && text.find('.') == text.npos) text += '.';
      return c.filled(text, c.zeroFilled());
    }
    case 'c': {
      std::string text;
      // Keeps the low 16 bits, which make one unit; half of a surrogate pair comes out as U+FFFD.
      appendCharacter(text, kv_ToUint(number) & 0xFFFF);
      return c.filled(text, false);
    }
    default: {
      const std::string_view text = argument ? std::string_view(argument->text) : "undefined";
      return c.filled(std::string(unitSubstr(text, 0, std::size_t(c.precision(INT32_MAX)))), false);
    }
  }
}

}  // namespace

std::string sprintf(std::string_view format, std::initializer_list<Argument> arguments) {
  std::string result;
  const Argument* next = arguments.begin();
  for (std::size_t percent; (percent = format.find('%')) != format.npos;) {
    result += format.substr(0, percent);
    format.remove_prefix(percent + 1);
    const std::size_t end = format.find_first_of("diouxXfFcs%");
    // Without a conversion letter the rest of the format is dropped, the percent sign included.
    if (end == format.npos) return result;
    std::string_view rest = format.substr(0, end);
    Conversion c;
    while (!rest.empty() && std::string_view("#0- +").find(rest[0]) != rest.npos && !c.has(rest[0]))
      c.flags += rest[0], rest.remove_prefix(1);
    const std::size_t point = rest.find('.');
    c.widthText = rest.substr(0, point);
    if (point != rest.npos) c.precisionText = rest.substr(point + 1);
    // A literal percent uses up no argument.
    if (format[end] == '%') result += '%';
    else result += converted(c, format[end], next == arguments.end() ? nullptr : next++);
    format.remove_prefix(end + 1);
  }
  return result.append(format);
}

}  // namespace qd_StringHelper
