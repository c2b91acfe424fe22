#include "platform/web/page_canvas.h"

#include <cairo.h>
#include <litehtml/litehtml.h>

#include <algorithm>
#include <numbers>

#include "platform/pictures/cairo_order.h"
#include "platform/web/page_font.h"

namespace platform::web {

namespace {

constexpr double QUARTER = std::numbers::pi / 2;

int widthOf(const litehtml::border& side) {
  constexpr int WIDEST = 10000;
  return side.width > 0 && side.style > litehtml::border_style_hidden ? std::min(side.width, WIDEST) : 0;
}

}  // namespace

PageCanvas::PageCanvas(Pixels& pixels) : m_pixels(pixels) {
  std::ranges::fill(pixels.bytes, std::uint8_t(0xFF));
  cairo_surface_t* const surface = surfaceOf(pixels);
  m_cairo = cairo_create(surface);
  cairo_surface_destroy(surface);
}

PageCanvas::~PageCanvas() {
  cairo_destroy(m_cairo);
  exchangeRedAndBlue(m_pixels);
}

void PageCanvas::setColor(const litehtml::web_color& color) {
  cairo_set_source_rgba(m_cairo, color.red / 255.0, color.green / 255.0, color.blue / 255.0, color.alpha / 255.0);
}

void PageCanvas::outline(const litehtml::position& box, const litehtml::border_radiuses& corners) {
  if (box.width <= 0 || box.height <= 0) return;
  const double left = box.x, top = box.y, right = left + box.width, bottom = top + box.height;
  const auto corner = [&](int wanted, double x, double y, int inX, int inY, int quarter) {
    const double radius = std::clamp<double>(wanted, 0, std::min(box.width, box.height) / 2.0);
    cairo_arc(m_cairo, x + inX * radius, y + inY * radius, radius, quarter * QUARTER, (quarter + 1) * QUARTER);
  };
  cairo_new_sub_path(m_cairo);
  corner(corners.bottom_right_x, right, bottom, -1, -1, 0);
  corner(corners.bottom_left_x, left, bottom, 1, -1, 1);
  corner(corners.top_left_x, left, top, 1, 1, 2);
  corner(corners.top_right_x, right, top, -1, 1, 3);
  cairo_close_path(m_cairo);
}

void PageCanvas::pushClip(const litehtml::position& box, const litehtml::border_radiuses& corners) {
  cairo_save(m_cairo);
  outline(box, corners);
  cairo_clip(m_cairo);
}

void PageCanvas::popClip() { cairo_restore(m_cairo); }

void PageCanvas::text(const char* word, PageFont& font, const litehtml::web_color& color,
                      const litehtml::position& place) {
  setColor(color);
  font.draw(m_cairo, word, place.x, place.y);
}

void PageCanvas::background(const litehtml::background_paint& paint, const Pixels* picture) {
  if (paint.is_root) pushClip({0, 0, m_pixels.width, m_pixels.height}, {});
  else pushClip(paint.clip_box, paint.border_radius);
  setColor(paint.color);
  cairo_paint(m_cairo);
  if (picture && picture->width > 0 && paint.image_size.width > 0 && paint.image_size.height > 0) tile(paint, *picture);
  popClip();
}

void PageCanvas::tile(const litehtml::background_paint& paint, const Pixels& picture) {
  const bool across =
      paint.repeat == litehtml::background_repeat_repeat || paint.repeat == litehtml::background_repeat_repeat_x;
  const bool down =
      paint.repeat == litehtml::background_repeat_repeat || paint.repeat == litehtml::background_repeat_repeat_y;
  cairo_rectangle(m_cairo, across ? 0 : paint.position_x, down ? 0 : paint.position_y,
                  across ? m_pixels.width : paint.image_size.width, down ? m_pixels.height : paint.image_size.height);
  cairo_translate(m_cairo, paint.position_x, paint.position_y);
  cairo_scale(m_cairo, double(paint.image_size.width) / picture.width,
              double(paint.image_size.height) / picture.height);
  cairo_surface_t* const surface = surfaceOf(picture);
  cairo_set_source_surface(m_cairo, surface, 0, 0);
  cairo_surface_destroy(surface);
  cairo_pattern_set_extend(cairo_get_source(m_cairo), across || down ? CAIRO_EXTEND_REPEAT : CAIRO_EXTEND_PAD);
  cairo_pattern_set_filter(cairo_get_source(m_cairo), CAIRO_FILTER_BILINEAR);
  cairo_fill(m_cairo);
}

void PageCanvas::borders(const litehtml::borders& borders, const litehtml::position& box) {
  litehtml::margins widths;
  widths.left = widthOf(borders.left), widths.right = widthOf(borders.right);
  widths.top = widthOf(borders.top), widths.bottom = widthOf(borders.bottom);
  litehtml::position inner = box;
  litehtml::border_radiuses innerCorners = borders.radius;
  inner -= widths, innerCorners -= widths;

  // Each side is the part of the frame that lies between the slants of its two corners.
  const litehtml::border* const sides[] = {&borders.top, &borders.right, &borders.bottom, &borders.left};
  const double xs[] = {0, 1, 1, 0}, ys[] = {0, 0, 1, 1};
  const double thickest = std::max({widths.left, widths.right, widths.top, widths.bottom});
  const double reach = std::max(1.0, std::min(box.width, box.height) / (2 * std::max(thickest, 1.0)));
  const auto lineTo = [&](int corner, double depth) {
    const double x = xs[corner % 4], y = ys[corner % 4];
    cairo_line_to(m_cairo, box.x + x * box.width + depth * (x ? -widths.right : widths.left),
                  box.y + y * box.height + depth * (y ? -widths.bottom : widths.top));
  };
  for (int side = 0; side < 4; ++side) {
    if (widthOf(*sides[side]) == 0) continue;
    cairo_save(m_cairo);
    lineTo(side, 0), lineTo(side + 1, 0), lineTo(side + 1, reach), lineTo(side, reach);
    cairo_clip(m_cairo);
    outline(box, borders.radius), outline(inner, innerCorners);
    cairo_set_fill_rule(m_cairo, CAIRO_FILL_RULE_EVEN_ODD);
    setColor(sides[side]->color);
    cairo_fill(m_cairo);
    cairo_restore(m_cairo);
  }
}

void PageCanvas::marker(const litehtml::list_marker& marker) {
  const litehtml::position& box = marker.pos;
  setColor(marker.color);
  if (marker.marker_type == litehtml::list_style_type_square) outline(box, {});
  else cairo_arc(m_cairo, box.x + box.width / 2.0, box.y + box.height / 2.0, box.width / 2.0, 0, 4 * QUARTER);
  cairo_fill(m_cairo);
}

}  // namespace platform::web
