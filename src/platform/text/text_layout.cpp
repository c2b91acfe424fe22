/*
 * Breaks a styled text into lines with Pango and tells where its characters stand. The constructor
 * fills m_shown, splits it at line ends and gives each paragraph to addParagraph, which lets shape
 * build Pango layouts and addLine measure their lines. m_pieces owns these layouts while a Line
 * only points into one, so they must stay alive and unchanged as long as the lines are used.
 * Callers count in offsets of the original text; toShown and fromShown translate when a password
 * shows as dots.
 */
#include "platform/text/text_layout.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <string_view>

#include "platform/text/font_faces.h"
#include "platform/text/utf8.h"

namespace platform {

namespace {

// The number of lines is checked between pieces, so the last piece may go somewhat beyond it.
constexpr std::size_t MOST_LINES = 2048, LONGEST_LINE = 4096;
// Wrapping takes time with the square of a word's length, so a paragraph is wrapped in pieces of so many bytes.
constexpr std::size_t PIECE = 1024;
constexpr std::string_view DOT = "•";

// NaN is neither below nor above a limit, so clamp alone would let it through.
double bounded(double length, double most) { return std::isnan(length) ? 0 : std::clamp(length, -most, most); }
// The bound keeps the product within an int: a million pixels times 1024 is 1,024,000,000.
int toUnits(double pixels) { return int(bounded(pixels, 1e6) * PANGO_SCALE); }
double toPixels(int units) { return double(units) / PANGO_SCALE; }

// Every character keeps its place.
std::string printable(std::string text, bool multiline) {
  // The check stops at a byte that is not UTF-8 and at a null byte. One "?" replaces one byte, so
  // offsets still fit the caller's text, and the next round goes on from there.
  for (const char* bad = text.data(); !g_utf8_validate_len(bad, gsize(text.data() + text.size() - bad), &bad);)
    text[std::size_t(bad - text.data())] = '?';
  if (!multiline)
    std::ranges::replace_if(
        text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
  return text;
}

void addAttributes(PangoAttrList* list, const TextFormat& format, std::size_t begin, std::size_t end) {
  const auto add = [&](PangoAttribute* attribute) {
    attribute->start_index = guint(begin);
    attribute->end_index = guint(end);
    pango_attr_list_insert(list, attribute);
  };
  // Spreads 8 bits over Pango's 16, so that 0xFF becomes 0xFFFF and 0x80 becomes 0x8080.
  const auto channel = [&](int shift) { return guint16((format.color >> shift & 0xFF) * 0x101); };
  add(pango_attr_font_desc_new(faceOf(format).description));
  add(pango_attr_foreground_new(channel(16), channel(8), channel(0)));
  if (format.underline) add(pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
  if (format.letterSpacing != 0) add(pango_attr_letter_spacing_new(toUnits(bounded(format.letterSpacing, 128))));
}

}  // namespace

// With a room of 200, margins of 10 and a width of 100, 80 are spare, so a centred line begins at
// 50. A line too wide for the room begins at its left margin.
double TextLayout::Line::left(double room) const {
  const double share = align == TextFormat::Align::Center ? 0.5 : align == TextFormat::Align::Right ? 1 : 0;
  return before + std::floor(std::max(0.0, room - before - width - after) * share);
}

TextLayout::TextLayout(const StyledText& content, const TextFormat& format, const Options& options) : m_format(format) {
  m_shown.text = printable(content.text.substr(0, utf8::floor(content.text, MOST_BYTES)), options.multiline);
  if (options.password) {
    // For "aé" m_dots becomes 0, 1, 3 and the shown text two dots. Line ends become dots too, so a
    // password is a single paragraph, and without runs it has one format.
    for (std::size_t at = 0; at < m_shown.text.size(); at = utf8::next(m_shown.text, at)) m_dots.push_back(at);
    m_dots.push_back(std::exchange(m_shown.text, {}).size());
    for (std::size_t count = 1; count < m_dots.size(); ++count) m_shown.text += DOT;
  } else {
    m_shown.runs = content.runs;
  }

  const std::string& text = m_shown.text;
  // The "<=" gives an empty text its one line, and a text that ends with a line end an empty last
  // one. height() needs that first line.
  for (std::size_t begin = 0; begin <= text.size() && m_lines.size() < MOST_LINES;) {
    const std::size_t end = std::min(text.find_first_of("\r\n", begin), text.size());
    addParagraph(begin, end, options.wrapAt);
    begin = end + (text.compare(end, 2, "\r\n") == 0 ? 2 : 1);
  }
}

TextLayout::~TextLayout() {
  for (PangoLayout* piece : m_pieces) g_object_unref(piece);
}

// Visits the range without gaps, with m_format where no run lies: for a run from 2 to 5, the range
// 0 to 8 comes as 0-2, 2-5 and 5-8. The runs must be sorted and must not overlap.
template <class Visit>
void TextLayout::forEachRun(std::size_t begin, std::size_t end, Visit visit) const {
  auto run = std::ranges::upper_bound(m_shown.runs, begin, {}, &TextRun::end);
  while (begin < end) {
    const bool isLeft = run != m_shown.runs.end(), isInside = isLeft && run->begin <= begin;
    const std::size_t next = std::min(end, isInside ? run->end : isLeft ? run->begin : end);
    visit(isInside ? run++->format : m_format, begin, next);
    begin = next;
  }
}

const TextFormat& TextLayout::formatAt(std::size_t offset) const {
  const auto run = std::ranges::upper_bound(m_shown.runs, offset, {}, &TextRun::end);
  return run != m_shown.runs.end() && run->begin <= offset ? run->format : m_format;
}

void TextLayout::addParagraph(std::size_t begin, std::size_t end, std::optional<double> wrapAt) {
  const TextFormat& paragraph = formatAt(begin);
  if (!wrapAt) end = std::min(end, utf8::floor(m_shown.text, begin + LONGEST_LINE));
  bool isFirst = true;
  do {
    const std::size_t stop = wrapAt ? std::min(end, utf8::floor(m_shown.text, begin + PIECE)) : end;
    PangoLayout* piece = shape(begin, stop);
    if (wrapAt) {
      const double indent = isFirst ? paragraph.indent : 0;
      // Pango gives the first line the full width when the indent is negative and narrows the
      // others. With wrapAt 200, a left margin of 20 and an indent of -15, the width is 195: the
      // first line goes from 5 to 200, the others from 20 to 200.
      const double room = *wrapAt - paragraph.leftMargin - paragraph.rightMargin - std::min(indent, 0.0);
      pango_layout_set_wrap(piece, PANGO_WRAP_WORD_CHAR);
      // Pango takes a negative width as no wrapping at all, so a field without room gets 0.
      pango_layout_set_width(piece, std::max(toUnits(room), 0));
      pango_layout_set_indent(piece, toUnits(indent));
    }
    const std::size_t base = std::exchange(begin, stop);
    const GSList* const first = pango_layout_get_lines_readonly(piece);
    for (const GSList* entry = first; entry; entry = entry->next) {
      auto* glyphs = static_cast<PangoLayoutLine*>(entry->data);
      // The last line of a piece may have been cut short by the piece's end, so it is shaped again
      // at the start of the next one. A piece's only line is kept, or begin would not move on and
      // the loop would not end.
      const bool goesOn = stop < end && !entry->next && entry != first;  // in the next piece
      if (goesOn) begin = base + std::size_t(glyphs->start_index);
      else addLine(glyphs, base, paragraph, std::exchange(isFirst, false));
    }
  } while (begin < end && m_lines.size() < MOST_LINES);
}

PangoLayout* TextLayout::shape(std::size_t begin, std::size_t end) {
  PangoLayout* piece = m_pieces.emplace_back(pango_layout_new(textContext()));
  PangoAttrList* attributes = pango_attr_list_new();
  // Otherwise Pango may show a hyphen where it breaks a word, which the text doesn't contain.
  pango_attr_list_insert(attributes, pango_attr_insert_hyphens_new(false));
  forEachRun(begin, end, [&](const TextFormat& format, std::size_t from, std::size_t to) {
    // Pango counts from the start of the piece, not of the whole text.
    addAttributes(attributes, format, from - begin, to - begin);
  });
  pango_layout_set_attributes(piece, attributes);
  pango_attr_list_unref(attributes);
  pango_layout_set_auto_dir(piece, false);
  pango_layout_set_text(piece, m_shown.text.data() + begin, int(end - begin));
  return piece;
}

void TextLayout::addLine(PangoLayoutLine* glyphs, std::size_t base, const TextFormat& paragraph, bool isFirst) {
  const std::size_t begin = base + std::size_t(glyphs->start_index), end = begin + std::size_t(glyphs->length);
  double ascent = 0, descent = 0;
  // At least one byte is visited, so that an empty line gets the height of its font.
  forEachRun(begin, std::max(end, begin + 1), [&](const TextFormat& format, std::size_t, std::size_t) {
    const FontFace& face = faceOf(format);
    ascent = std::max(ascent, face.ascent);
    descent = std::max(descent, face.descent);
  });
  double width = 0;
  for (const GSList* run = glyphs->runs; run; run = run->next)
    width += toPixels(pango_glyph_string_get_width(static_cast<PangoGlyphItem*>(run->data)->glyphs));

  Line line{.begin = fromShown(begin), .end = fromShown(end), .align = paragraph.align, .glyphs = glyphs, .base = base};
  line.top = m_lines.empty() ? 0 : height();
  // The first line has no leading. A negative one goes no further than the ascent, so the baseline
  // never rises above the top: with top 30 and ascent 10, a leading of -20 gives 30.
  line.baseline = line.top + ascent + (m_lines.empty() ? 0 : std::max(bounded(paragraph.leading, 1e4), -ascent));
  line.bottom = line.baseline + descent;
  line.before = std::max(0.0, bounded(paragraph.leftMargin + (isFirst ? paragraph.indent : 0), 1e4));
  line.width = std::ceil(std::max(width, 0.0));
  line.after = std::max(0.0, bounded(paragraph.rightMargin, 1e4));
  m_width = std::max(m_width, line.before + line.width + line.after);
  m_lines.push_back(line);
}

std::size_t TextLayout::toShown(std::size_t offset) const {
  if (m_dots.empty()) return offset;
  // Finds the character that holds the offset: with m_dots 0, 1, 3, offsets 1 and 2 both give the
  // second dot, at byte 3.
  return std::size_t(std::ranges::upper_bound(m_dots, offset) - m_dots.begin() - 1) * DOT.size();
}

std::size_t TextLayout::fromShown(std::size_t offset) const {
  return m_dots.empty() ? offset : m_dots[offset / DOT.size()];
}

std::size_t TextLayout::lineOf(std::size_t offset) const {
  // The last line that begins at or before the offset. The first begins at 0, so there is one, and
  // the start of a wrapped line counts as that line, not as the end of the one before.
  return std::size_t(std::ranges::upper_bound(m_lines, offset, {}, &Line::begin) - m_lines.begin() - 1);
}

double TextLayout::edgeOf(const Line& line, std::size_t offset, bool trailing) const {
  if (offset >= line.end) return line.width;
  int x = 0;
  pango_layout_line_index_to_x(line.glyphs, int(toShown(std::max(offset, line.begin)) - line.base), trailing, &x);
  return toPixels(x);
}

std::optional<std::size_t> TextLayout::characterAt(const Line& line, double x) const {
  int index = 0, trailing = 0;
  if (!pango_layout_line_x_to_index(line.glyphs, toUnits(x), &index, &trailing)) return std::nullopt;
  return fromShown(line.base + std::size_t(index));
}

std::size_t TextLayout::gapNearest(const Line& line, double x) const {
  int index = 0, trailing = 0;
  // The result is ignored on purpose: beside the line Pango still gives its nearest end. In the
  // right half of a character, trailing says how many characters to step over to reach the gap
  // behind it.
  pango_layout_line_x_to_index(line.glyphs, toUnits(x), &index, &trailing);
  std::size_t gap = line.base + std::size_t(index);
  while (trailing-- > 0) gap = utf8::next(m_shown.text, gap);
  return fromShown(gap);
}

Box TextLayout::ink(const Line& line) const {
  PangoRectangle ink;
  pango_layout_line_get_extents(line.glyphs, &ink, nullptr);
  return {toPixels(ink.x), toPixels(ink.y), toPixels(ink.width), toPixels(ink.height)};
}

void TextLayout::paint(cairo_t* cairo, const Line& line, double x, double y) const {
  cairo_move_to(cairo, x, y);
  pango_cairo_show_layout_line(cairo, line.glyphs);
}

}  // namespace platform
