/*
 * Stores pictures as rows of red, green, blue and alpha bytes, the colours already multiplied by
 * alpha, and changes them in two ways. Filling and copying work on the bytes directly, after
 * clipped() has cut the area to the bitmap; scaling, transformed pictures and shapes go through a
 * Canvas, which lets cairo draw into the same memory. Colours come in and go out as straight ARGB
 * numbers, converted by stored() and pixel(). The methods that change pixels also raise
 * m_revision.
 */
#include "platform/pictures/bitmap.h"

#include <cairo.h>

#include <algorithm>
#include <array>
#include <numbers>
#include <stdexcept>

#include "platform/pictures/cairo_order.h"
#include "platform/pictures/shape.h"

namespace platform {

// The surface borrows the bytes without copying them, so the pixels must outlive it and must not
// be resized meanwhile. The const_cast lets one function serve targets and sources; a source is
// only read.
cairo_surface_t* surfaceOf(const Pixels& pixels) {
  return cairo_image_surface_create_for_data(const_cast<std::uint8_t*>(pixels.bytes.data()), CAIRO_FORMAT_ARGB32,
                                             pixels.width, pixels.height, pixels.width * 4);
}

namespace {

// Cairo takes its pixels as blue, green, red, alpha. All it does treats the three colours alike, so it may draw into
// ours as long as single colours come to it exchanged.
struct Canvas {
  cairo_surface_t* surface;
  cairo_t* cairo;

  Canvas(Pixels& pixels, const Transform2D& transform) : surface(surfaceOf(pixels)), cairo(cairo_create(surface)) {
    const cairo_matrix_t matrix{transform.a, transform.b, transform.c, transform.d, transform.tx, transform.ty};
    cairo_set_matrix(cairo, &matrix);
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
  }
  ~Canvas() {
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
  }
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  void setColor(std::uint32_t argb) {
    const auto channel = [argb](int shift) { return double(argb >> shift & 0xFF) / 255; };
    // Blue goes in where cairo expects red, and red where it expects blue. Opaque red, 0xFFFF0000,
    // is blue to cairo, which writes it as the bytes 0, 0, 255, 255 from alpha down to the first,
    // so red lands in our first byte.
    cairo_set_source_rgba(cairo, channel(0), channel(8), channel(16), channel(24));
  }
  void fill(std::uint32_t argb) {
    setColor(argb);
    cairo_fill(cairo);
  }
  void fill(std::uint32_t top, std::uint32_t bottom, double y0, double y1) {
    // Beyond y0 and y1 the end colours go on, as is cairo's default for gradients.
    cairo_pattern_t* fade = cairo_pattern_create_linear(0, y0, 0, y1);
    const auto stop = [fade](double at, std::uint32_t argb) {
      const auto channel = [argb](int shift) { return double(argb >> shift & 0xFF) / 255; };
      cairo_pattern_add_color_stop_rgba(fade, at, channel(0), channel(8), channel(16), channel(24));
    };
    stop(0, top);
    stop(1, bottom);
    cairo_set_source(cairo, fade);
    // The context holds its own reference to the pattern, so ours can go before the fill.
    cairo_pattern_destroy(fade);
    cairo_fill(cairo);
  }
  void fill(const Pixels& tile) {
    // The tile's corner lies at 0, 0 of the shape's coordinates and not at the edge of the filled
    // path, so neighbouring fills continue one pattern.
    setPicture(tile, CAIRO_EXTEND_REPEAT, CAIRO_FILTER_NEAREST);
    cairo_fill(cairo);
  }
  void stroke(double width, std::uint32_t argb, bool smooth) {
    setColor(argb);
    cairo_set_line_width(cairo, width);
    cairo_set_antialias(cairo, smooth ? CAIRO_ANTIALIAS_DEFAULT : CAIRO_ANTIALIAS_NONE);
    cairo_stroke(cairo);
    cairo_set_antialias(cairo, CAIRO_ANTIALIAS_DEFAULT);
  }
  void setPicture(const Pixels& pixels, cairo_extend_t extend, cairo_filter_t filter) {
    cairo_surface_t* source = surfaceOf(pixels);
    cairo_set_source_surface(cairo, source, 0, 0);
    // Gives up our reference only; the pattern keeps the surface. The bytes behind it must stay
    // until the drawing is done.
    cairo_surface_destroy(source);
    cairo_pattern_set_extend(cairo_get_source(cairo), extend);
    cairo_pattern_set_filter(cairo_get_source(cairo), filter);
  }
};

// Adding 127 rounds to the nearest: 100 at alpha 128 gives 12927 / 255, which is 50.
std::uint8_t multiplied(std::uint32_t color, std::uint32_t alpha) { return std::uint8_t((color * alpha + 127) / 255); }

// In the order of the bytes in memory: 0x80FF0000 becomes 128, 0, 0, 128. Without alpha the upper
// byte is ignored and 255 stored.
std::array<std::uint8_t, 4> stored(std::uint32_t argb, bool alpha) {
  const std::uint32_t a = alpha ? argb >> 24 : 255;
  return {multiplied(argb >> 16 & 0xFF, a), multiplied(argb >> 8 & 0xFF, a), multiplied(argb & 0xFF, a),
          std::uint8_t(a)};
}

}  // namespace

Pixels fitted(const Pixels& picture, double scaleX, double scaleY, int width, int height) {
  Pixels result{width, height, true, std::vector<std::uint8_t>(std::size_t(width) * std::size_t(height) * 4)};
  if (scaleX != 1 || scaleY != 1) {
    Canvas canvas(result, {scaleX, 0, 0, scaleY, 0, 0});
    canvas.setPicture(picture, CAIRO_EXTEND_PAD, CAIRO_FILTER_GOOD);  // 40 times as fast as the best
    cairo_rectangle(canvas.cairo, 0, 0, picture.width, picture.height);
    cairo_fill(canvas.cairo);
    return result;
  }
  // At scale 1 the rows are copied unchanged. What is too large is cut off on the right and below;
  // what is too small leaves transparent pixels there.
  for (int y = 0; y < std::min(height, picture.height); ++y)
    std::copy_n(&picture.bytes[std::size_t(y) * std::size_t(picture.width) * 4], std::min(width, picture.width) * 4,
                &result.bytes[std::size_t(y) * std::size_t(width) * 4]);
  return result;
}

Bitmap::Bitmap(int width, int height, bool alpha, std::uint32_t fill) {
  constexpr int LARGEST = 16384;
  if (width < 1 || height < 1 || width > LARGEST || height > LARGEST) throw std::invalid_argument("size of a bitmap");
  m_pixels = {width, height, alpha, std::vector<std::uint8_t>(std::size_t(width) * std::size_t(height) * 4)};
  fillRect({0, 0, width, height}, fill);
}

Bitmap::Bitmap(Pixels pixels) : m_pixels(std::move(pixels)) {
  // Rows are found by width * 4, so a buffer of another length would be read or written past its
  // end.
  if (m_pixels.width < 1 || m_pixels.height < 1 ||
      m_pixels.bytes.size() != std::size_t(m_pixels.width) * std::size_t(m_pixels.height) * 4)
    throw std::invalid_argument("size of a bitmap");
}

void Bitmap::dispose() {
  m_pixels = {};
  kv_IBase::dispose();
}

const Pixels& Bitmap::pixels() const {
  if (m_pixels.bytes.empty()) throw std::logic_error("a disposed bitmap");
  return m_pixels;
}

std::span<std::uint8_t> Bitmap::bytes() {
  // Counts as a change at once, since the caller may write through the span.
  ++m_revision;
  return m_pixels.bytes;
}

// Does not check its place: callers clip or test first.
std::uint8_t* Bitmap::at(int x, int y) {
  return &m_pixels.bytes[(std::size_t(y) * std::size_t(m_pixels.width) + std::size_t(x)) * 4];
}

Area Bitmap::clipped(const Area& area) const {
  const auto cut = [](int at, int size, int most) {
    // In 64 bits, so that a place plus a size cannot overflow. A place of -10 with size 30 in a
    // width of 100 becomes 0 with size 20; a part wholly outside gets size 0.
    const std::int64_t from = std::max(at, 0), to = std::min<std::int64_t>(std::int64_t(at) + size, most);
    return std::pair(int(from), int(std::max<std::int64_t>(to - from, 0)));
  };
  const auto [x, width] = cut(area.x, area.width, m_pixels.width);
  const auto [y, height] = cut(area.y, area.height, m_pixels.height);
  return width && height ? Area{x, y, width, height} : Area{};
}

std::uint32_t Bitmap::pixel(int x, int y) const {
  if (x < 0 || y < 0 || x >= m_pixels.width || y >= m_pixels.height) return 0;
  const std::uint8_t* p = const_cast<Bitmap*>(this)->at(x, y);
  const std::uint32_t a = p[3];
  if (a == 0) return 0;
  // Undoes multiplied() with rounding: 50 at alpha 128 gives 12814 / 128, which is 100 again. The
  // limit catches colour bytes greater than their alpha.
  const auto straight = [a](std::uint32_t color) { return std::min((color * 255 + a / 2) / a, 255u); };
  return a << 24 | straight(p[0]) << 16 | straight(p[1]) << 8 | straight(p[2]);
}

void Bitmap::setPixel(int x, int y, std::uint32_t argb) { fillRect({x, y, 1, 1}, argb); }

void Bitmap::fillRect(const Area& area, std::uint32_t argb) {
  ++m_revision;
  const Area part = clipped(area);
  const auto color = stored(argb, m_pixels.alpha);
  // The colour replaces what was there, without blending. Only the first row is set pixel by
  // pixel; the others are copied from it.
  for (int x = part.x; x < part.x + part.width; ++x) std::ranges::copy(color, at(x, part.y));
  for (int y = part.y + 1; y < part.y + part.height; ++y)
    std::copy_n(at(part.x, part.y), part.width * 4, at(part.x, y));
}

void Bitmap::copyPixels(const Bitmap& source, const Area& area, int x, int y) {
  ++m_revision;
  const Area from = source.clipped(area);
  // Where that part lands, cut again by this bitmap's edges.
  const Area to = clipped({x + from.x - area.x, y + from.y - area.y, from.width, from.height});
  // Leads from a place here back to the source. An area starting at 10 that is copied to -5 gives
  // 15, so column 0 here takes column 15 there.
  const int dx = area.x - x, dy = area.y - y;
  // Within one bitmap the rows may overlap, and a row could be overwritten before it is read;
  // hence the copy.
  const kv_Ref<Bitmap> copy = &source == this ? source.clone() : nullptr;
  const Bitmap& pixels = copy ? *copy : source;
  for (int row = to.y; row < to.y + to.height; ++row)
    std::copy_n(const_cast<Bitmap&>(pixels).at(to.x + dx, row + dy), to.width * 4, at(to.x, row));
  if (!m_pixels.alpha && source.hasAlpha()) dropAlpha(to);
}

void Bitmap::draw(const Bitmap& source, const Transform2D& transform, bool smooth) {
  ++m_revision;
  // Throws for a disposed source before cairo is set up.
  const Pixels& from = source.pixels();
  Canvas canvas(m_pixels, transform);
  canvas.setPicture(from, CAIRO_EXTEND_PAD, smooth ? CAIRO_FILTER_BEST : CAIRO_FILTER_NEAREST);
  cairo_set_antialias(canvas.cairo, smooth ? CAIRO_ANTIALIAS_DEFAULT : CAIRO_ANTIALIAS_NONE);
  cairo_rectangle(canvas.cairo, 0, 0, from.width, from.height);
  cairo_fill(canvas.cairo);
}

void Bitmap::draw(const Shape& shape, const Transform2D& transform, DrawMode mode) {
  ++m_revision;
  Canvas canvas(m_pixels, transform);
  // Takes away as much as the shape's alpha covers; its colours do not matter.
  if (mode == DrawMode::Erase) cairo_set_operator(canvas.cairo, CAIRO_OPERATOR_DEST_OUT);
  // Path steps gather until a fill or a stroke uses them up. By the even-odd rule, a circle inside
  // a rectangle in the same fill leaves a hole.
  for (const Shape::Step& step : shape.m_steps) {
    const auto [a, b, c, d] = step.numbers;
    switch (step.kind) {
      case Shape::Step::Rectangle:
        cairo_rectangle(canvas.cairo, a, b, c, d);
        break;
      case Shape::Step::Circle:
        // Without this, cairo would join the previous point to the start of the arc with a line.
        cairo_new_sub_path(canvas.cairo);
        cairo_arc(canvas.cairo, a, b, c, 0, 2 * std::numbers::pi);
        break;
      case Shape::Step::Line:
        cairo_move_to(canvas.cairo, a, b);
        cairo_line_to(canvas.cairo, c, d);
        break;
      case Shape::Step::Move:
        cairo_move_to(canvas.cairo, a, b);
        break;
      case Shape::Step::Draw:
        cairo_line_to(canvas.cairo, a, b);
        break;
      case Shape::Step::Close:
        cairo_close_path(canvas.cairo);
        break;
      case Shape::Step::Fill:
        canvas.fill(step.argb);
        break;
      case Shape::Step::Fade:
        canvas.fill(step.argb, step.bottom, a, b);
        break;
      case Shape::Step::Tile:
        canvas.fill(step.tile->pixels());
        break;
      case Shape::Step::Stroke:
        // For a stroke, a is the width, b asks for smooth edges and c for round ends and corners.
        cairo_set_line_cap(canvas.cairo, c != 0 ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
        cairo_set_line_join(canvas.cairo, c != 0 ? CAIRO_LINE_JOIN_ROUND : CAIRO_LINE_JOIN_MITER);
        canvas.stroke(a, step.argb, b != 0);
        break;
    }
  }
  // Erasing lowers alpha even in a bitmap without it; set back to 255, fully erased places are
  // black.
  if (!m_pixels.alpha) dropAlpha({0, 0, m_pixels.width, m_pixels.height});
}

void Bitmap::dropAlpha(const Area& area) {
  for (int y = area.y; y < area.y + area.height; ++y)
    for (int x = area.x; x < area.x + area.width; ++x) at(x, y)[3] = 255;
}

// The strip that the move uncovers keeps its old pixels, so the caller must paint it.
void Bitmap::scroll(int dx, int dy) { copyPixels(*this, {0, 0, width(), height()}, dx, dy); }

// pixels() throws for a disposed bitmap, so that one cannot be cloned.
kv_Ref<Bitmap> Bitmap::clone() const { return kv_Make<Bitmap>(Pixels(pixels())); }

}  // namespace platform
