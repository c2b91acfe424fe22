/*
 * Turns bytes into Base64 text and back through a small bit buffer, three bytes to four letters;
 * the form for web addresses is the standard one with its padding dropped and two letters swapped,
 * and decoding maps those two back.
 */
#include "base/text/base64.h"

#include <algorithm>
#include <cstdint>

namespace Base64 {

namespace {

constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

int valueOf(char letter) {
  if (letter == '-') letter = '+';
  if (letter == '_') letter = '/';
  const auto value = LETTERS.find(letter);
  return value == LETTERS.npos ? -1 : int(value);
}

}  // namespace

std::string encode(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (std::size_t i = 0; i < bytes.size(); i += 3) {
    std::uint32_t bits = 0;
    for (std::size_t k = 0; k < 3; ++k) bits = bits << 8 | (i + k < bytes.size() ? std::uint8_t(bytes[i + k]) : 0);
    // A last group of one byte keeps two letters, one of two bytes keeps three: "M" gives "TQ==".
    for (std::size_t k = 0; k < 4; ++k) text += i + k > bytes.size() ? '=' : LETTERS[bits >> (18 - 6 * k) & 63];
  }
  return text;
}

std::string encodeForUrl(std::string_view bytes) {
  std::string text = encode(bytes);
  while (text.ends_with('=')) text.pop_back();
  std::replace(text.begin(), text.end(), '+', '-');
  std::replace(text.begin(), text.end(), '/', '_');
  return text;
}

std::optional<std::string> decode(std::string_view text) {
  while (text.ends_with('=')) text.remove_suffix(1);
  // A single letter left over holds 6 bits, too few for a byte.
  if (text.size() % 4 == 1) return std::nullopt;
  std::string bytes;
  bytes.reserve(text.size() * 3 / 4);
  std::uint32_t bits = 0;
  int held = 0;
  for (const char letter : text) {
    const int value = valueOf(letter);
    if (value < 0) return std::nullopt;
    // Older bits run out at the top, but they have been written by then. Bits left over at the end
    // are dropped.
    bits = bits << 6 | std::uint32_t(value);
    held += 6;
    if (held < 8) continue;
    held -= 8;
    bytes += char(bits >> held & 0xFF);
  }
  return bytes;
}

}  // namespace Base64
