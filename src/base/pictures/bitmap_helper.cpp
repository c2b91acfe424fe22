/*
 * Makes, compares, converts and saves bitmaps. The thumbnails share one fitting routine and differ
 * in what they put beneath the picture first. Saving goes through a byte buffer that is complete
 * before the file is written. Most functions leave their source alone and return a new image,
 * while the circle mask and the filters change the bitmap they are given.
 */
#include "base/pictures/bitmap_helper.h"

#include <algorithm>
#include <cstdlib>

#include "base/pictures/bitmap_filter.h"
#include "platform/display/display.h"
#include "platform/files.h"
#include "platform/trace.h"

namespace qd_BitmapHelper {

using platform::Bitmap;
using platform::Shape;

namespace {

Image blank(int side) { return kv_Make<Bitmap>(side, side, true, 0x00FFFFFF); }

// The smaller of the two ratios makes both sides fit, and half of what is left over centres the
// picture. A 200 by 100 source in a 50 by 50 target gets the scale 0.25 and is moved down by 12.5.
void drawFitted(Bitmap& into, const Bitmap& source) {
  const double s = std::min(double(into.width()) / source.width(), double(into.height()) / source.height());
  const double x = (into.width() - source.width() * s) / 2, y = (into.height() - source.height() * s) / 2;
  into.draw(source, {s, 0, 0, s, x, y}, true);
}

// Compares channel by channel, since a difference of 1 in a high channel would be a huge one
// between whole colours.
bool differs(std::uint32_t a, std::uint32_t b) {
  for (int shift = 0; shift < 32; shift += 8)
    if (std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)) > 1) return true;
  return false;
}

std::string_view text(const std::vector<std::uint8_t>& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace

const Image& EMPTY_2x2() {
  // Never destroyed, so the reference handed out holds until the program ends.
  static const Image& image = *new Image(blank(2));
  return image;
}
const Image& EMPTY_4x4() {
  static const Image& image = *new Image(blank(4));
  return image;
}
const Image& EMPTY_8x8() {
  static const Image& image = *new Image(blank(8));
  return image;
}

bool IsValid(const Bitmap* source) { return source && source->IsUsable(); }

bool SaveToFile(const Bitmap& source, const std::string& target, bool bConvertPremultipliedAlpha) {
  if (source.IsGone()) return false;
  // Stays null when nothing is to be converted; the source's own pixels are then encoded without a
  // copy.
  const Image converted = bConvertPremultipliedAlpha ? Convert_PremultipliedAlpha(source) : nullptr;
  const auto file = platform::encodePng((converted ? *converted : source).pixels());
  return !file.empty() && platform::writeFile(target, text(file));
}

bool SaveToRawFile(const Bitmap& source, const std::string& target) {
  const platform::Pixels& pixels = source.pixels();
  const std::size_t count = pixels.bytes.size() / 4;
  // Eight bytes of header, then the bits rounded up to whole bytes: 10 pixels take 2.
  std::vector<std::uint8_t> file(8 + (count + 7) / 8);
  for (std::size_t i = 0; i < 4; ++i) {
    // The lowest byte comes first, whatever the machine's own order is.
    file[i] = std::uint8_t(pixels.width >> 8 * i);
    file[4 + i] = std::uint8_t(pixels.height >> 8 * i);
  }
  // The lowest bit of a byte is the first pixel, and rows are not padded. Pixel 10 is bit 2 of
  // byte 9, counted from 0 with the header.
  for (std::size_t i = 0; i < count; ++i)
    if (pixels.bytes[4 * i + 3]) file[8 + i / 8] |= std::uint8_t(1 << i % 8);
  return platform::writeFile(target, text(file));
}

Image Convert_PremultipliedAlpha(const Bitmap& source) {
  const Image converted = source.clone();
  for (int y = 0; y < source.height(); ++y)
    for (int x = 0; x < source.width(); ++x) {
      const std::uint32_t color = source.pixel(x, y), alpha = color >> 24;
      // The division drops the fraction: a channel of 200 with alpha 128 becomes 100. With alpha 0
      // all channels become 0.
      const auto channel = [&](int shift) { return (color >> shift & 0xFF) * alpha / 255 << shift; };
      converted->setPixel(x, y, alpha << 24 | channel(16) | channel(8) | channel(0));
    }
  return converted;
}

bool CompareBitmapDataDirty(const Bitmap* lhs, const Bitmap* rhs) {
  constexpr int MOST_DIRTY = 10;
  // Without two bitmaps of the same size nothing is compared, and the answer is false, even for
  // two nulls.
  if (!lhs || !rhs || lhs->width() != rhs->width() || lhs->height() != rhs->height()) return false;
  int dirty = 0;
  // Goes on past the limit, so that the trace tells the full number of differing pixels.
  for (int y = 0; y < lhs->height(); ++y)
    for (int x = 0; x < lhs->width(); ++x) dirty += differs(lhs->pixel(x, y), rhs->pixel(x, y));
  if (dirty > MOST_DIRTY) platform::trace("dirty " + std::to_string(dirty));
  return dirty <= MOST_DIRTY;
}

Image CreateEmpty(int w, int h) {
  const Image image = kv_Make<Bitmap>(w, h, false, 0xFFFFFF);
  const auto cross = kv_Make<Shape>();
  // Lines run through the middle of pixels.
  cross->rectangle(0.5, 0.5, w - 1, h - 1);
  cross->line(0.5, 0.5, w - 0.5, h - 0.5);
  cross->line(w - 0.5, 0.5, 0.5, h - 0.5);
  cross->stroke(1, 0xFFFF0000, false);
  image->draw(*cross);
  return image;
}

Image CreateThumnail(const Bitmap& bmd, int w, int h) {
  const Image image = kv_Make<Bitmap>(w, h, false, 0xFF0000);
  drawFitted(*image, bmd);
  return image;
}

Image CreateThumnailBlankLayer(const Bitmap& bmd, int w, int h) {
  const Image image = kv_Make<Bitmap>(w, h, false, 0);
  // The pattern has to be drawn first: it then shows around the picture and through its
  // transparent parts.
  image->draw(*BlankLayerPattern(w, h));
  drawFitted(*image, bmd);
  return image;
}

kv_Ref<Shape> BlankLayerPattern(int w, int h) {
  // Two grey squares on a diagonal of a white tile give a checker pattern of 5 pixel squares when
  // the tile repeats.
  const Image tile = kv_Make<Bitmap>(10, 10, false, 0xFFFFFF);
  tile->fillRect({5, 0, 5, 5}, 0xCCCCCC);
  tile->fillRect({0, 5, 5, 5}, 0xCCCCCC);
  const auto pattern = kv_Make<Shape>();
  pattern->rectangle(0, 0, w, h);
  pattern->fill(tile);
  return pattern;
}

void MaskingCircle(Bitmap* source) {
  if (!source) return;
  // The radius is a whole number: a width of 5 gives 2. In a picture taller than wide, the rows
  // below the square stay as they are.
  const int side = source->width(), radius = side / 2;
  const auto outside = kv_Make<Shape>();
  outside->rectangle(0, 0, side, side);
  // Rectangle and circle belong to one shape, so the circle is a hole in the fill and only the
  // area around it is erased.
  outside->circle(radius, radius, radius);
  outside->fill(0xFF000000);
  source->draw(*outside, {}, platform::DrawMode::Erase);
}

bool ProcessingFilter(platform::BitmapView& bitmap, int eBitmapFilterType) {
  const auto filter = kv_BitmapFilterFactory::Create(eBitmapFilterType);
  // NONE ends here as well, as the factory makes nothing for it.
  if (!filter) return false;
  filter->SetImage(&bitmap);
  return filter->Process();
}

}  // namespace qd_BitmapHelper
