/*
 * Turns numbers into text and text into numbers, on top of std::to_chars and std::from_chars. The
 * readers drop leading blanks and take the sign off before the digits. takeNumber leaves what
 * follows the number in the text: kv_TextNumber demands that nothing is left, while
 * kv_LeadingNumber ignores it.
 */
#include "base/maths/numbers.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
constexpr bool isDigit(char c) { return c >= '0' && c <= '9'; }

std::string_view withoutBlanks(std::string_view text) {
  while (!text.empty() && isBlank(text[0])) text.remove_prefix(1);
  return text;
}

bool takeSign(std::string_view& text) {
  const bool minus = text.starts_with('-');
  if (minus || text.starts_with('+')) text.remove_prefix(1);
  return minus;
}

// The decimal number at the start of a text without a sign. What follows it stays in the text.
double takeNumber(std::string_view& text) {
  // std::from_chars would also take a minus, "inf" and "nan", so the first character is checked
  // before it.
  if (!text.starts_with('.') && (text.empty() || !isDigit(text[0]))) return NAN;
  double value = NAN;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  const std::string_view number = text.substr(0, std::size_t(end - text.data()));
  // from_chars leaves the value alone here; strtod gives infinity for 1e400 and 0 for 1e-400. It
  // needs a terminated text, hence the string.
  if (error == std::errc::result_out_of_range) value = std::strtod(std::string(number).c_str(), nullptr);
  text.remove_prefix(number.size());
  return value;
}

}  // namespace

std::uint32_t kv_ToUint(double value) {
  if (!std::isfinite(value)) return 0;
  // The remainder fits 64 bits, and the cast from there wraps: -1 gives 4294967295, and
  // 4294967301.7 gives 5.
  return std::uint32_t(std::int64_t(std::fmod(std::trunc(value), 0x1p32)));
}

std::string kv_NumberText(double value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  if (value == 0) return "0";
  char text[32];
  const auto end = std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific).ptr;
  const std::string_view shortest(text, std::size_t(end - text));
  const auto e = shortest.find('e');
  int exponent = 0;
  // from_chars takes no plus, so that is skipped; a minus is left for it to read.
  std::from_chars(text + e + (shortest[e + 1] == '+' ? 2 : 1), end, exponent);
  std::string digits(1, shortest[0]);
  if (e > 1) digits += shortest.substr(2, e - 2);
  const int count = int(digits.size());

  std::string result = value < 0 ? "-" : "";
  // 1e20 is still written out, while 1e21 becomes "1e+21"; likewise 0.000001 stays and 1e-7
  // doesn't.
  if (exponent >= 21 || exponent < -6) {
    if (count > 1) digits.insert(1, ".");
    return result + digits + (exponent < 0 ? "e-" : "e+") + std::to_string(std::abs(exponent));
  }
  if (exponent < 0) return result + "0." + std::string(std::size_t(-exponent - 1), '0') + digits;
  // 1500 has the digits 15 and exponent 3, so two zeros follow. 12.5 has 125 and exponent 1, so
  // the point goes in after two digits.
  if (count <= exponent + 1) return result + digits + std::string(std::size_t(exponent + 1 - count), '0');
  return result + digits.insert(std::size_t(exponent + 1), ".");
}

double kv_TextNumber(std::string_view text) {
  text = withoutBlanks(text);
  if (text.empty()) return 0;
  while (isBlank(text.back())) text.remove_suffix(1);
  // Tested before the sign is taken, so "-0x10" is no number here, while kv_LeadingInt reads it as
  // -16.
  if (text.size() > 2 && text[0] == '0' && (text[1] | 32) == 'x') {
    std::uint64_t value = 0;
    const auto end = std::from_chars(text.data() + 2, text.data() + text.size(), value, 16).ptr;
    return end == text.data() + text.size() ? double(value) : NAN;
  }
  const bool minus = takeSign(text);
  if (text == "Infinity") return minus ? -INFINITY : INFINITY;
  const double value = takeNumber(text);
  if (!text.empty()) return NAN;
  return minus ? -value : value;
}

std::int32_t kv_LeadingInt(std::string_view text) {
  text = withoutBlanks(text);
  const bool minus = takeSign(text);
  const std::uint32_t base = text.size() > 2 && text[0] == '0' && (text[1] | 32) == 'x' ? 16 : 10;
  if (base == 16) text.remove_prefix(2);
  // Unsigned, so that too many digits wrap round: "4294967295" gives -1. A text without digits
  // gives 0.
  std::uint32_t value = 0;
  for (const char c : text) {
    const char letter = char(c | 32);
    if (isDigit(c)) value = value * base + std::uint32_t(c - '0');
    else if (base == 16 && letter >= 'a' && letter <= 'f') value = value * base + std::uint32_t(letter - 'a' + 10);
    else break;
  }
  return std::int32_t(minus ? 0 - value : value);
}

double kv_LeadingNumber(std::string_view text) {
  text = withoutBlanks(text);
  const bool minus = takeSign(text);
  const double value = text.starts_with("Infinity") ? INFINITY : takeNumber(text);
  return minus ? -value : value;
}

void kv_TextNumbers(std::string_view text, std::span<double> numbers) {
  bool left = true;
  for (double& number : numbers) {
    // "1,,3" gives 1, 0 and 3. With "1,2" a third number becomes not-a-number, and parts beyond
    // the span are ignored.
    number = left ? kv_TextNumber(text.substr(0, text.find(','))) : NAN;
    left = left && text.find(',') != text.npos;
    if (left) text.remove_prefix(text.find(',') + 1);
  }
}

double qd_NumberHelper::TrimDecimal(double lhs, int trimCounter) {
  const double scale = std::pow(10, trimCounter);
  return std::trunc(lhs * scale) / scale;
}

std::string qd_NumberHelper::ToFixedDecimal(std::uint32_t lhs, int fixed) {
  // 0 counts as having no digits, so with a `fixed` of 0 it gives an empty text. 7 with 3 gives
  // "007", and 1234 with 3 isn't cut.
  const std::string digits = lhs == 0 ? "" : std::to_string(lhs);
  return std::string(std::size_t(std::max(fixed - int(digits.size()), 0)), '0') + digits;
}
