#pragma once

#include <cmath>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// The number rules that the whole client keeps, since files, peers and formulas rest on them.

// Truncates, then wraps modulo 2^32. Not-a-number and the infinities give 0. A plain cast is undefined there.
std::uint32_t kv_ToUint(double value);
inline std::int32_t kv_ToInt(double value) {
  if (value > -2147483649.0 && value < 2147483648.0) return std::int32_t(value);
  return std::int32_t(kv_ToUint(value));
}

// For what files may leave unset.
inline double kv_FiniteOrZero(double value) { return std::isfinite(value) ? value : 0; }

// Half up, towards plus infinity: 2.5 gives 3, -2.5 gives -2.
inline double kv_Round(double value) { return std::floor(value + 0.5); }

// The shortest text that reads back: whole numbers without a point, plain decimals from 1e-6 up to 1e21, else with an
// exponent.
std::string kv_NumberText(double value);

// The whole text as a number, blanks around it ignored. An empty text gives 0, any other that is no number gives NaN.
double kv_TextNumber(std::string_view text);

// The parts between the commas of a text, one for each number asked for. A part that is missing reads as not-a-number.
void kv_TextNumbers(std::string_view text, std::span<double> numbers);

// The number that a text begins with, after blanks: "12abc" is 12, "010" is ten, "0x1F" is 31, "abc" is 0. Wraps modulo
// 2^32.
std::int32_t kv_LeadingInt(std::string_view text);
// Alike, with fraction and exponent: "1.5x" is 1.5, "0x10" is 0, and without a number it gives NaN.
double kv_LeadingNumber(std::string_view text);

namespace qd_NumberHelper {

// Cuts the decimals after `trimCounter` of them.
double TrimDecimal(double lhs, int trimCounter);
// With leading zeros up to so many digits; 0 is nothing but these.
std::string ToFixedDecimal(std::uint32_t lhs, int fixed);

}  // namespace qd_NumberHelper
