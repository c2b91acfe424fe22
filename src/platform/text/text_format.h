#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace platform {

// How characters look. Lengths are pixels. Alignment, margins, indent and leading are a paragraph's: those of its first
// character count.
struct TextFormat {
  enum class Align : std::uint8_t { Left, Center, Right };

  std::string font = "_sans";  // see fonts.h
  double size = 12;
  std::uint32_t color = 0;  // RGB
  bool bold = false, italic = false, underline = false;
  Align align = Align::Left;
  double leftMargin = 0, rightMargin = 0, indent = 0;
  double leading = 0, letterSpacing = 0;  // added between lines, and between letters

  bool operator==(const TextFormat&) const = default;
};

// Bytes of a text that have a format of their own.
struct TextRun {
  std::size_t begin = 0, end = 0;
  TextFormat format;
  bool operator==(const TextRun&) const = default;
};

struct StyledText {
  std::string text;
  std::vector<TextRun> runs;  // in order, none over another; what lies between them has the default format
  bool operator==(const StyledText&) const = default;
};

}  // namespace platform
