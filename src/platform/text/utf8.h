#pragma once

#include <algorithm>
#include <cstddef>
#include <string_view>

// Places between the characters of a text, in bytes. None lies beyond its end.
namespace platform::utf8 {

inline bool isInside(std::string_view text, std::size_t at) { return at < text.size() && (text[at] & 0xC0) == 0x80; }

// The start of the character that holds this byte.
inline std::size_t floor(std::string_view text, std::size_t at) {
  at = std::min(at, text.size());
  while (at > 0 && isInside(text, at)) --at;
  return at;
}

inline std::size_t previous(std::string_view text, std::size_t at) { return at > 0 ? floor(text, at - 1) : 0; }

inline std::size_t next(std::string_view text, std::size_t at) {
  do ++at;
  while (isInside(text, at));
  return std::min(at, text.size());
}

}  // namespace platform::utf8
