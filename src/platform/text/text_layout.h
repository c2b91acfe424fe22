#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/display/box.h"
#include "platform/text/text_format.h"

struct _cairo;
struct _PangoLayout;
struct _PangoLayoutLine;

namespace platform {

// A text broken into lines, behind text_field.h. Any text takes little time: what lies beyond some thousand lines, or
// some thousand characters of a line that is not wrapped, is left out.
class TextLayout {
 public:
  static constexpr std::size_t MOST_BYTES = 1 << 16;

  struct Options {
    std::optional<double> wrapAt;
    bool multiline = false;  // else line ends show as blanks
    bool password = false;
  };
  struct Line {
    std::size_t begin = 0, end = 0;            // without the line end
    double top = 0, baseline = 0, bottom = 0;  // the leading lies above the text
    double before = 0, width = 0, after = 0;   // the text between its margins
    TextFormat::Align align{};
    _PangoLayoutLine* glyphs = nullptr;
    std::size_t base = 0;  // of the glyphs' places in the shown text

    double left(double room) const;  // where the text begins, when the line may be so wide
  };

  TextLayout(const StyledText& content, const TextFormat& format, const Options& options);
  ~TextLayout();
  TextLayout(const TextLayout&) = delete;
  TextLayout& operator=(const TextLayout&) = delete;

  std::span<const Line> lines() const { return m_lines; }  // at least one
  double width() const { return m_width; }
  double height() const { return m_lines.back().bottom; }
  std::size_t lineOf(std::size_t offset) const;

  // Across a line, from where its text begins.
  double edgeOf(const Line& line, std::size_t offset, bool trailing) const;
  std::optional<std::size_t> characterAt(const Line& line, double x) const;
  std::size_t gapNearest(const Line& line, double x) const;

  Box ink(const Line& line) const;                                        // from the start of its baseline
  void paint(_cairo* cairo, const Line& line, double x, double y) const;  // likewise

 private:
  void addParagraph(std::size_t begin, std::size_t end, std::optional<double> wrapAt);
  _PangoLayout* shape(std::size_t begin, std::size_t end);
  void addLine(_PangoLayoutLine* glyphs, std::size_t base, const TextFormat& paragraph, bool isFirst);
  template <class Visit>
  void forEachRun(std::size_t begin, std::size_t end, Visit visit) const;
  const TextFormat& formatAt(std::size_t offset) const;
  std::size_t toShown(std::size_t offset) const;
  std::size_t fromShown(std::size_t offset) const;

  StyledText m_shown;
  TextFormat m_format;
  std::vector<std::size_t> m_dots;  // of a password: where each character begins, and the end
  std::vector<_PangoLayout*> m_pieces;
  std::vector<Line> m_lines;
  double m_width = 0;
};

}  // namespace platform
