#pragma once

#include <concepts>
#include <cstddef>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Texts are UTF-8. Where the game speaks of lengths and places it counts 16-bit units: a character has one, those
// beyond the first 65536 have two. A character is never cut.
namespace qd_StringHelper {

inline constexpr std::string_view CR = "\r", LF = "\n", CRLF = "\r\n";

// Takes the first character off a text that is not empty. A damaged one gives U+FFFD.
char32_t takeCharacter(std::string_view& text);
void appendCharacter(std::string& text, char32_t character);
void mend(std::string& text);  // puts U+FFFD in the place of every damaged character
std::size_t unitLength(std::string_view text);
// Without a character that is only half inside.
std::string_view unitSubstr(std::string_view text, std::size_t start, std::size_t length = std::string_view::npos);

bool IsHaveTokens(std::string_view text, std::span<const std::string_view> tokens);
std::string_view TrimRight(std::string_view text, std::string_view token);  // one token
std::string_view TrimLeft(std::string_view text, std::string_view token);
std::string ReplaceAll(std::string input, std::string_view str, std::string_view replace);
std::string restoreNewlineBreak(std::string_view text);     // CR LF becomes LF
std::string ConvertIntoUniformCode(std::string_view text);  // every line end becomes CR
std::string Taps(int howmany);

// These compare texts: "123" lies between "0" and "9", "99" does not.
bool isAlpha(std::string_view c);
bool isDigit(std::string_view c);           // "-", too
bool isHexDigit(std::string_view c);        // "-", too
bool isASCII(std::string_view c);           // the first unit is at most 255
bool isUnicode(std::string_view c);         // the first unit is above 255
bool isDigitNumber(std::string_view text);  // every character is a digit or "-"

// The width on the screen: narrow characters and half-width katakana count 1, all others 2 a unit.
bool isOneByte(std::string_view c);
int GetByteSize(std::string_view text);
std::vector<std::string> SplitByByteSize(std::string_view text, int maxByteSize);
// The result stays below the maximum: a text filled up to 60 ends 59 wide.
std::string PadCharUntilFullBytes(std::string_view text, int maxByteSize, bool isLeftAlign = true,
                                  std::string_view paddingChar = " ");

struct Argument {
  Argument(std::string_view value);
  Argument(const char* value) : Argument(std::string_view(value)) {}
  Argument(const std::string& value) : Argument(std::string_view(value)) {}
  template <class T>
  requires std::is_arithmetic_v<T> Argument(T value) : Argument(double(value), true) {}
  std::string text;
  double number;

 private:
  Argument(double value, bool);
};
// formatString("{1}-{0}", {"a", "b"}) gives "b-a". What an argument brings in is not filled again.
std::string formatString(std::string_view format, std::initializer_list<Argument> arguments);
// "%", then of "#0- +", a width, "." and a precision, then one of "diouxXfFcs%". A zero fill goes in front of the sign.
std::string sprintf(std::string_view format, std::initializer_list<Argument> arguments);

}  // namespace qd_StringHelper
