/*
 * Draws an emoji with an outline around it, centred in a square. outlinedGlyph() renders the text,
 * checks that it really is one colour picture, and leaves the outline to drawOutlined(), which
 * also takes faces from elsewhere.
 */
#include "forge/pictures/glyph.h"

#include <cmath>
#include <numbers>
#include <stdexcept>

#include "platform/display/text_field.h"

namespace {

using platform::Bitmap;

kv_Ref<Bitmap> drawn(const std::string& text, double size, std::uint32_t ink) {
  const auto field = kv_Make<platform::TextField>();
  field->setFormat({.font = "Noto Color Emoji", .size = size, .color = ink});
  field->setAutoSize(true);
  field->setText(text);
  return field->draw();
}

kv_Ref<Bitmap> silhouette(const Bitmap& picture, std::uint32_t argb) {
  const auto result = kv_Make<Bitmap>(picture.width(), picture.height(), true, 0);
  // Keeps the shape's soft edges: its alpha is multiplied by that of the colour, so an outline of
  // 0 stays invisible.
  for (int y = 0; y < picture.height(); ++y)
    for (int x = 0; x < picture.width(); ++x)
      result->setPixel(x, y, (picture.pixel(x, y) >> 24) * (argb >> 24) / 255 << 24 | (argb & 0xFFFFFF));
  return result;
}

}  // namespace

void drawOutlined(Bitmap& picture, const Bitmap& face, double x, double y, GlyphOutline outline) {
  constexpr int STAMPS = 12;
  const auto stamp = silhouette(face, outline.argb);
  // Twelve copies, 30 degrees apart on a circle with the outline's width as radius. The face comes
  // last, to cover their insides.
  for (int i = 0; i < STAMPS; ++i) {
    const double angle = 2 * std::numbers::pi * i / STAMPS;
    picture.draw(*stamp, {.tx = x + outline.width * std::cos(angle), .ty = y + outline.width * std::sin(angle)}, true);
  }
  picture.draw(face, {.tx = x, .ty = y});
}

kv_Ref<Bitmap> outlinedGlyph(const std::string& glyph, int side, GlyphOutline outline) {
  constexpr double SIZE_PER_PIXEL = 46.0 / 60;  // a glyph is wider than its font's size
  // Leaves room for the outline on both sides: 64 pixels with width 2 give 60 * 46 / 60 = 46.
  const double size = (side - 2 * outline.width) * SIZE_PER_PIXEL;
  if (size < 1) throw std::runtime_error("no room for the glyph " + glyph);
  const auto face = drawn(glyph, size, 0x000000);
  // Letters, and the box that stands for what no font has, take the colour of the ink.
  const bool isPicture = face->pixels().bytes == drawn(glyph, size, 0xFFFFFF)->pixels().bytes;
  // The width rules out several pictures in a row: at size 46 it must be 46 to 96, and two of
  // about 60 exceed that.
  if (!isPicture || face->width() < size || face->width() > 2 * size + 4)
    throw std::runtime_error("no such glyph: " + glyph);

  const auto picture = kv_Make<Bitmap>(side, side, true, 0);
  const double x = std::round((side - face->width()) / 2.0), y = std::round((side - face->height()) / 2.0);
  drawOutlined(*picture, *face, x, y, outline);
  return picture;
}
