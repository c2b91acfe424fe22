/*
 * Converts between doubles, wrapped integers and text by rules of its own where the standard
 * library's differ. Writing takes the shortest digits from std::to_chars and sets the point anew;
 * reading checks the form first and leaves the digits to std::from_chars. Lists of numbers go
 * through the single-number reader part by part.
 */
#include "base/numbers.h"

#include <charconv>

std::uint32_t kv_ToUint(double value) {
  if (!std::isfinite(value)) return 0;
  // fmod keeps the sign and leaves less than 2^32 in size, so the cast to 64 bits is defined; the
  // unsigned cast then wraps, and -1 becomes 4294967295.
  return std::uint32_t(std::int64_t(std::fmod(std::trunc(value), 0x1p32)));
}

std::string kv_NumberText(double value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  // Minus zero ends here too, and so loses its sign.
  if (value == 0) return "0";
  char text[32];
  const auto end = std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific).ptr;
  const std::string_view shortest(text, std::size_t(end - text));
  const auto e = shortest.find('e');
  int exponent = 0;
  // std::from_chars takes a minus but no plus, so a plus is stepped over.
  std::from_chars(text + e + (shortest[e + 1] == '+' ? 2 : 1), end, exponent);
  std::string digits(1, shortest[0]);
  if (e > 1) digits += shortest.substr(2, e - 2);
  const int count = int(digits.size());

  std::string result = value < 0 ? "-" : "";
  if (exponent >= 21 || exponent < -6) {
    if (count > 1) digits.insert(1, ".");
    return result + digits + (exponent < 0 ? "e-" : "e+") + std::to_string(std::abs(exponent));
  }
  // For 0.00012 the digits are "12" and the exponent is -4, so three zeros follow the point.
  if (exponent < 0) return result + "0." + std::string(std::size_t(-exponent - 1), '0') + digits;
  // 1200 has the digits "12" and exponent 3, so two zeros are added. 1234.5 has five digits, more
  // than the four before its point, and goes on to the next line.
  if (count <= exponent + 1) return result + digits + std::string(std::size_t(exponent + 1 - count), '0');
  return result + digits.insert(std::size_t(exponent + 1), ".");
}

double kv_TextNumber(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\v\f";
  const auto begin = text.find_first_not_of(blanks);
  if (begin == text.npos) return 0;
  text = text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
  if (text.size() > 2 && text[0] == '0' && (text[1] | 32) == 'x') {
    std::uint64_t value = 0;
    const auto end = std::from_chars(text.data() + 2, text.data() + text.size(), value, 16).ptr;
    return end == text.data() + text.size() ? double(value) : NAN;
  }
  const bool minus = text[0] == '-';
  if (minus || text[0] == '+') text.remove_prefix(1);
  if (text == "Infinity") return minus ? -INFINITY : INFINITY;
  // Keeps out what std::from_chars would accept here, such as "inf", "nan" or a second sign.
  if (text.empty() || !(text[0] == '.' || (text[0] >= '0' && text[0] <= '9'))) return NAN;
  double value = NAN;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (end != text.data() + text.size()) return NAN;
  // On a range error std::from_chars leaves the value as it was; strtod gives infinity for "1e400"
  // instead.
  if (error == std::errc::result_out_of_range) value = std::strtod(std::string(text).c_str(), nullptr);
  return minus ? -value : value;
}

void kv_TextNumbers(std::string_view text, std::span<double> numbers) {
  bool left = true;
  for (double& number : numbers) {
    // An empty part is still a part: "1,,3" read into four numbers gives 1, 0, 3 and not-a-number.
    number = left ? kv_TextNumber(text.substr(0, text.find(','))) : NAN;
    left = left && text.find(',') != text.npos;
    if (left) text.remove_prefix(text.find(',') + 1);
  }
}
