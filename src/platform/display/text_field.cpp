/*
 * Holds a text with its format and box, measures it and renders it to bitmaps. Setters go through
 * change, which raises m_revision; those that affect the line breaks also drop m_layout, and
 * layout() makes it again when a measure or a picture next needs it. Measuring, hit testing and
 * painting share textTop and leftOf, so they agree on where each line stands, scrolling included.
 * On the display list, showText keeps its picture until the revision or the scale changes.
 */
#include "platform/display/text_field.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/display/display_painter.h"
#include "platform/pictures/cairo_order.h"
#include "platform/text/text_html.h"
#include "platform/text/text_layout.h"
#include "platform/text/utf8.h"

namespace platform {

namespace {

constexpr double LONGEST_SIDE = 1e7, LEAST_SCALE = 0.5;
constexpr int MOST_GLOW_REACH = 128;

// Negative values and NaN both fail the comparison and give 0; infinity gives LONGEST_SIDE.
double lengthOf(double value) { return value > 0 ? std::min(value, LONGEST_SIDE) : 0; }

// At least one pixel each way, so an empty field still gives a valid bitmap. The zeroed bytes are
// fully transparent.
Pixels emptyPixels(double width, double height, int maxSide) {
  const int across = int(std::clamp<double>(width, 1, maxSide)), down = int(std::clamp<double>(height, 1, maxSide));
  return {across, down, true, std::vector<std::uint8_t>(std::size_t(across) * std::size_t(down) * 4)};
}

}  // namespace

// Defined here because the header only declares TextLayout, and its unique_ptr needs the whole
// type to delete it.
TextField::TextField() = default;
TextField::~TextField() = default;

template <class T>
bool TextField::change(T& member, T value) {
  // An equal value leaves the revision alone, so the picture and the layout stay in use.
  if (member == value) return false;
  member = std::move(value);
  ++m_revision;
  return true;
}

void TextField::forgetLayout() {
  m_layout.reset();
  // Raised here as well, since a subclass may change what shownText returns without passing
  // through change.
  ++m_revision;
}

// The reference is valid only until the next forgetLayout, so don't hold it across a setter.
const TextLayout& TextField::layout() const {
  if (!m_layout) {
    TextLayout::Options options{.multiline = m_multiline, .password = m_password};
    // Both gutters come off: a width of 100 wraps at 96.
    if (m_wordWrap) options.wrapAt = m_width - 2 * GUTTER;
    m_layout = std::make_unique<TextLayout>(shownText(), m_format, options);
  }
  return *m_layout;
}

// --- The text ---

void TextField::setStyledText(StyledText text) {
  m_html.clear();
  if (change(m_content, std::move(text))) forgetLayout();
}

void TextField::setHtmlText(std::string html) {
  setStyledText(readHtml(html, m_format));
  // Must come after setStyledText, which clears m_html.
  m_html = std::move(html);
}

void TextField::replaceTail(std::size_t from, std::string_view ending) {
  from = utf8::floor(text(), from);
  StyledText cut{text().substr(0, from).append(ending), m_content.runs};
  // A run that begins right at the cut stays and is stretched over the ending. With "abcdef", a
  // run from 2 to 6, a cut at 3 and the ending "XY", the text becomes "abcXY" and the run ends at
  // 5.
  std::erase_if(cut.runs, [&](const TextRun& run) { return run.begin > from; });
  if (!cut.runs.empty() && cut.runs.back().end > from) cut.runs.back().end = cut.text.size();
  setStyledText(std::move(cut));
}

void TextField::setFormat(Format format) {
  if (!change(m_format, std::move(format))) return;
  forgetLayout();
  // The runs were read with the old format as their base, so the source is read again. It is
  // passed by value, which keeps it intact while setStyledText clears the member.
  if (!m_html.empty()) setHtmlText(m_html);
}

// --- How it is laid out ---

void TextField::setWordWrap(bool on) {
  if (change(m_wordWrap, on)) forgetLayout();
}

void TextField::setMultiline(bool on) {
  if (change(m_multiline, on)) forgetLayout();
}

void TextField::setDisplayAsPassword(bool on) {
  if (change(m_password, on)) forgetLayout();
}

void TextField::setSize(double width, double height) {
  // Only word wrap makes the line breaks depend on the width; the height never affects them.
  if (change(m_width, lengthOf(width)) && m_wordWrap) forgetLayout();
  change(m_height, lengthOf(height));
}

void TextField::setAutoSize(AutoSize mode) { change(m_autoSize, mode); }
void TextField::setVerticalAlign(double share) { change(m_verticalAlign, share); }
void TextField::setGlow(std::optional<Glow> glow) { change(m_glow, glow); }
// The upper limit is applied where the value is used, so that scrolling does not force a layout.
void TextField::setScrollV(int line) { change(m_scrollV, std::max(line, 1)); }
void TextField::setScrollH(double pixels) { change(m_scrollH, lengthOf(pixels)); }

// --- Measures ---

double TextField::textWidth() const { return layout().width(); }
double TextField::textHeight() const { return layout().height(); }
int TextField::numLines() const { return int(layout().lines().size()); }
double TextField::maxScrollH() const { return std::max(0.0, textWidth() + 2 * GUTTER - width()); }

double TextField::width() const {
  return m_autoSize != AutoSize::None && !m_wordWrap ? textWidth() + 2 * GUTTER : m_width;
}

double TextField::height() const { return m_autoSize != AutoSize::None ? textHeight() + 2 * GUTTER : m_height; }

Box TextField::box() const {
  if (m_autoSize == AutoSize::None) return frame();
  // When centered, a text wider than the frame juts out on both sides: a frame of 100 and a width
  // of 120 put the left edge at -10.
  return {m_autoSize == AutoSize::Center ? std::floor((m_width - width()) / 2) : 0, spareAbove(), width(), height()};
}

// A single line that is too high keeps its alignment, and shows whole.
double TextField::spareAbove() const {
  // A height of 100 with 56 of text leaves 100 - 4 - 56 = 40, and an alignment of 0.5 puts 20
  // above. Several lines that are too high start at the top instead of jutting out.
  const double spare = m_height - 2 * GUTTER - textHeight();
  const bool mayJut = numLines() == 1 && m_autoSize == AutoSize::None;
  return spare > 0 || mayJut ? std::floor(spare * m_verticalAlign) : 0;
}

Box TextField::clip() const {
  Box area = box();
  if (numLines() == 1) area = unite(area, {area.x, spareAbove(), area.width, textHeight() + 2 * GUTTER});
  return area;
}

double TextField::textTop() const {
  return spareAbove() + GUTTER - layout().lines()[std::size_t(std::min(m_scrollV, numLines()) - 1)].top;
}

double TextField::leftOf(std::size_t line) const {
  return box().x + GUTTER + layout().lines()[line].left(width() - 2 * GUTTER) - m_scrollH;
}

TextField::Line TextField::line(int index) const {
  if (index < 0 || index >= numLines()) return {};
  const TextLayout::Line& line = layout().lines()[std::size_t(index)];
  return {line.begin, line.end - line.begin, line.bottom - line.top, textTop() + line.top};
}

int TextField::charAt(double x, double y) const {
  const auto lines = layout().lines();
  // Finds the first line whose bottom lies below y; a y right on a border belongs to the lower
  // line.
  const auto line = std::ranges::upper_bound(lines, y - textTop(), {}, &TextLayout::Line::bottom);
  if (y < textTop() || line == lines.end()) return -1;
  const auto found = layout().characterAt(*line, x - leftOf(std::size_t(line - lines.begin())));
  return found ? int(*found) : -1;
}

std::optional<Box> TextField::charBox(std::size_t offset) const {
  const std::size_t index = layout().lineOf(offset);
  const TextLayout::Line& line = layout().lines()[index];
  // Covers the line end itself and offsets beyond the text.
  if (offset >= line.end) return std::nullopt;
  const double from = layout().edgeOf(line, offset, false), to = layout().edgeOf(line, offset, true);
  return Box{leftOf(index) + std::min(from, to), textTop() + line.top, std::abs(to - from), line.bottom - line.top};
}

DisplayObject* TextField::targetAt(double px, double py) {
  return mouseEnabled && box().holds(px, py) ? this : nullptr;
}

// --- Pictures ---

template <class Visit>
void TextField::forEachShownLine(Visit visit) const {
  const auto lines = layout().lines();
  // A last line that fits only in part is still visited, and the clip cuts it.
  const double top = textTop(), bottom = clip().bottom() - GUTTER;
  for (std::size_t index = std::min(std::size_t(m_scrollV), lines.size()) - 1;
       index < lines.size() && top + lines[index].top < bottom; ++index)
    visit(lines[index], leftOf(index), top + lines[index].baseline);
}

// Into empty pixels, whose corner lies at `left` and `top` of the scaled field.
void TextField::paint(Pixels& pixels, double scale, double left, double top) const {
  cairo_surface_t* surface = surfaceOf(pixels);
  cairo_t* cairo = cairo_create(surface);
  const Box area = intersect(clip().scaled(scale).whole(), {left, top, double(pixels.width), double(pixels.height)});
  // The clip is set before the translation and the scale because area is already in scaled pixels.
  // What follows draws in the field's own units.
  cairo_rectangle(cairo, area.x - left, area.y - top, area.width, area.height);
  cairo_clip(cairo);
  cairo_translate(cairo, -left, -top);
  cairo_scale(cairo, scale, scale);
  forEachShownLine([&](const TextLayout::Line& line, double x, double y) {
    if (line.top + textTop() < area.bottom() / scale) layout().paint(cairo, line, x, y);
  });
  // Cairo must be done with the pixels before their bytes are reordered.
  cairo_destroy(cairo);
  cairo_surface_destroy(surface);
  exchangeRedAndBlue(pixels);
}

kv_Ref<Bitmap> TextField::draw() const {
  const Box area = box();
  Pixels pixels = emptyPixels(std::ceil(area.width), std::ceil(area.height), TextPicture::Options().maxSide);
  paint(pixels, 1, area.x, area.y);
  // The letters need empty pixels to be painted into, so the background gets a bitmap of its own
  // and they are drawn over it.
  const auto letters = kv_Make<Bitmap>(std::move(pixels));
  if (!background) return letters;
  const auto bitmap = kv_Make<Bitmap>(letters->width(), letters->height(), true, 0xFF000000 | backgroundColor);
  bitmap->draw(*letters);
  return bitmap;
}

TextPicture TextField::picture(const TextPicture::Options& options) const {
  Box ink;
  forEachShownLine(
      [&](const TextLayout::Line& line, double x, double y) { ink = unite(ink, layout().ink(line).moved(x, y)); });
  ink = intersect(ink, clip());
  if (ink.isEmpty() || !(options.scale > 0)) return {};

  int margin = 0;  // more than the glows need: letters are fitted to pixels of the field, and textures are smoothed
  // The reaches add up because each glow is laid around the result of the one before.
  for (const Glow& glow : options.glows) margin = std::min(margin + reachOf(glow, options.scale), MOST_GLOW_REACH);
  margin += int(std::ceil(std::min(options.scale, double(MOST_GLOW_REACH))));
  // The scale at which the longer side and its margins fit. With ink 2000 wide, maxSide 4096 and
  // margin 10 it is 4074 / 2000 = 2.037. For ink 10000 wide it would be 0.4074, so LEAST_SCALE
  // holds it at 0.5 and emptyPixels cuts the rest.
  const double fitting = (options.maxSide - 2 * margin - 2) / std::max(ink.width, ink.height);
  const double scale = std::min(options.scale, std::max(fitting, LEAST_SCALE));
  const Box letters = ink.scaled(scale).whole();
  const double left = letters.x - margin, top = letters.y - margin;

  Pixels pixels = emptyPixels(letters.width + 2 * margin, letters.height + 2 * margin, options.maxSide);
  paint(pixels, scale, left, top);
  // Before the glows, so that the gradient colors the letters alone.
  if (options.gradient) colorize(pixels, *options.gradient, letters.moved(-left, -top));
  for (const Glow& glow : options.glows) addGlow(pixels, glow, scale);
  return {kv_Make<Bitmap>(std::move(pixels)), int(left), int(top), scale};
}

void TextField::show(DisplayPainter& painter, const Transform2D& place) {
  showBackground(painter, place);
  showText(painter, place);
}

void TextField::showBackground(DisplayPainter& painter, const Transform2D& place) const {
  // Filled anew at each show, so changing the background needs no new revision.
  if (background) painter.fill(place, box(), 0xFF000000 | backgroundColor);
}

void TextField::showText(DisplayPainter& painter, const Transform2D& place) {
  // Mirrored fields have a negative d. The height alone sets the resolution, and a differing width
  // is stretched below.
  const double scale = std::abs(place.d);
  if (m_shownRevision != m_revision || m_shownScale != scale)
    m_shown = picture({.scale = scale, .glows = m_glow ? std::span(&*m_glow, 1) : std::span<Glow>()});
  m_shownRevision = m_revision, m_shownScale = scale;
  // Makes up for a picture that came out at a smaller scale than asked. An empty picture has scale
  // 1, so a place of zero size does not divide by zero.
  const double across = place.a / m_shown.scale, down = place.d / m_shown.scale;
  // Whole stage pixels keep the letters from being blurred by smoothing.
  painter.draw({across, 0, 0, down, std::round(place.tx + m_shown.x * across), std::round(place.ty + m_shown.y * down)},
               m_shown.bitmap);
}

}  // namespace platform
