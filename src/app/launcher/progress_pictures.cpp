/*
 * Draws the launcher's progress pictures in code. Each function describes a shape, and drawn()
 * turns it into a bitmap of fixed size; the touch prompt then gets its text and halo on top of
 * that bitmap.
 */
#include "app/launcher/progress_pictures.h"

#include "platform/display/text_field.h"
#include "platform/pictures/shape.h"
#include "ui/text/font_mgr.h"

using platform::Bitmap;
using platform::Shape;

namespace {

constexpr std::uint32_t INK = 0xFF4B3A4E, WHITE = 0xFFFFFFFF;

kv_Ref<Bitmap> drawn(int width, int height, const Shape& shape) {
  // Starts out fully transparent, so whatever the shape leaves uncovered stays see-through.
  const auto picture = kv_Make<Bitmap>(width, height, true, 0);
  picture->draw(shape);
  return picture;
}

// Fades from top to bottom, under slanted stripes that meet those of the next one.
kv_Ref<Bitmap> stripedFill(int height, std::uint32_t top, std::uint32_t bottom) {
  constexpr double WIDTH = 32;
  const auto shape = kv_Make<Shape>();
  shape->rectangle(0, 0, WIDTH, height);
  shape->fill(top, bottom, 0, height);
  // The stripes repeat at the width of the picture, which makes copies join. At height 21 the
  // stripe at 0 meets the bottom edge at x = 0 and loses its left half; the one at 32 supplies
  // that half at the right edge. The ends reach 4 beyond the picture, out of sight.
  for (const double x : {-WIDTH, 0.0, WIDTH}) shape->line(x - 4, height + 4, x + height + 4, -4);
  shape->stroke(10, 0x22FFFFFF);
  return drawn(int(WIDTH), height, *shape);
}

}  // namespace

namespace kv_ProgressPictures {

kv_Ref<Bitmap> bar1() { return stripedFill(21, 0xFF3A9A90, 0xFF217A73); }
kv_Ref<Bitmap> bar2() { return stripedFill(12, 0xFFFFD978, 0xFFF0A93A); }

kv_Ref<Bitmap> bg_gages() {
  constexpr int WIDTH = 4, HEIGHT = 112, SOFT_EDGE = 36;
  const auto shape = kv_Make<Shape>();
  shape->rectangle(0, 0, WIDTH, HEIGHT);
  // Both ends have the same colour and differ in alpha, so the strip fades in over its top 36
  // rows. Nothing changes sideways, hence a width of 4 is enough to stretch.
  shape->fill(0x0030263A, 0xE030263A, 0, SOFT_EDGE);
  return drawn(WIDTH, HEIGHT, *shape);
}

// A pill with a faint halo, which the pulsing glow lights up.
kv_Ref<Bitmap> touch_btn() {
  constexpr int WIDTH = 340, HEIGHT = 104, THICKNESS = 56;
  const auto shape = kv_Make<Shape>();
  for (const auto& [thickness, argb] : {std::pair(THICKNESS + 6, INK), {THICKNESS, 0xFFF6BF4F}}) {
    // The line runs from x = 52 to x = 288. The darker one is 6 thicker and drawn first, which
    // leaves a rim of 3 around the other; the margin left over is room for the halo.
    shape->line(HEIGHT / 2, HEIGHT / 2, WIDTH - HEIGHT / 2, HEIGHT / 2);
    shape->stroke(thickness, argb, true, true);
  }
  const auto picture = drawn(WIDTH, HEIGHT, *shape);

  const auto text = kv_Make<platform::TextField>();
  // The font must be registered before this is called, as the result is used at once.
  text->setFormat({.font = kv_FontMgr::INST().GetFont("basicfont")->familyName(),
                   .size = 26,
                   .color = INK & 0xFFFFFF,
                   .align = platform::TextFormat::Align::Center});
  text->setSize(WIDTH, HEIGHT);
  text->setVerticalAlign(0.5);
  text->setText("TOUCH SCREEN");
  picture->draw(*text->draw());

  platform::Pixels pixels = picture->pixels();
  addGlow(pixels, {.color = 0xFFF6DC, .alpha = 0.5, .blurX = 14, .blurY = 14, .strength = 1, .quality = 3}, 1);
  return kv_Make<Bitmap>(std::move(pixels));
}

kv_Ref<Bitmap> ui_cursor_test() {
  constexpr Shape::Point ARROW[] = {{2, 2}, {2, 26}, {9, 20}, {14, 30}, {18, 28}, {13, 18}, {21, 18}};
  const auto shape = kv_Make<Shape>();
  shape->path(ARROW, true);
  // The outline comes first, and the white fill then covers its inner half.
  shape->stroke(3, INK, true, true);
  shape->path(ARROW, true);
  shape->fill(WHITE);
  return drawn(32, 32, *shape);
}

}  // namespace kv_ProgressPictures
