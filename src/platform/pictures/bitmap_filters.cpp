/*
 * Adds glows around or inside the silhouette of a picture and fills pictures with a gradient, in
 * place and on premultiplied pixels. addGlow takes the alpha into a plane of its own, blurs that
 * with box filters, rows and then columns, and turns each blurred value into an amount of glow
 * colour for its pixel. reachOf works out the spread from the same radii and passes, so the two
 * must change together. What lies outside the picture counts as alpha 0 in the blur.
 */
#include "platform/pictures/bitmap_filters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {

namespace {

constexpr int WIDEST_RADIUS = 32, MOST_PASSES = 4;

// Alpha with 8 more bits: a strong glow shows what would be rounded away.
using Plane = std::vector<std::uint16_t>;

// NaN fails the comparison and gives 0, and infinity gives the limit, so the casts to whole
// numbers stay in range.
double within(double value, double most) { return value > 0 ? std::min(value, most) : 0; }
// Half the blur is rounded down before it is scaled: 7 at scale 2 gives 3 * 2 = 6, not 7.
int radiusOf(double blur, double scale) { return int(within(std::round(std::floor(blur / 2) * scale), WIDEST_RADIUS)); }
int passesOf(const Glow& glow) { return std::clamp(glow.quality, 0, MOST_PASSES); }
unsigned channelOf(std::uint32_t rgb, std::size_t index) { return rgb >> (16 - 8 * index) & 0xFF; }

void blurRows(const Plane& from, Plane& to, int width, int radius) {
  // A fraction of 16 bits: radius 3 gives 65536 / 7 = 9362. Being rounded down, it keeps sum *
  // share within 32 bits, as no sample is above 0xFF00.
  const std::uint32_t share = 0x10000 / std::uint32_t(2 * radius + 1);
  for (std::size_t start = 0; start < from.size(); start += std::size_t(width)) {
    const std::uint16_t* row = &from[start];
    std::uint16_t* result = &to[start];
    std::uint32_t sum = 0;
    // The window starts left of the row only to fill the sum. Each result covers x - radius to x +
    // radius, and the oldest sample leaves after it is written.
    for (int x = -radius; x < width; ++x) {
      if (x + radius < width) sum += row[x + radius];
      if (x >= 0) result[x] = std::uint16_t(sum * share >> 16);
      if (x >= radius) sum -= row[x - radius];
    }
  }
}

void blurColumns(const Plane& from, Plane& to, int width, int radius) {
  const std::uint32_t share = 0x10000 / std::uint32_t(2 * radius + 1);
  const int height = int(from.size()) / width;
  std::vector<std::uint32_t> column(static_cast<std::size_t>(width));
  std::uint32_t* const sums = column.data();
  // The same sliding window, with one sum for each column, so that memory is still read row by
  // row.
  for (int y = -radius; y < height; ++y) {
    if (y + radius < height) std::transform(sums, sums + width, from.data() + (y + radius) * width, sums, std::plus());
    if (y >= 0) std::transform(sums, sums + width, to.data() + y * width, [=](auto sum) { return sum * share >> 16; });
    if (y >= radius) std::transform(sums, sums + width, from.data() + (y - radius) * width, sums, std::minus());
  }
}

Plane blurredAlpha(const Pixels& picture, const Glow& glow, double scale) {
  Plane plane(picture.bytes.size() / 4), between(plane.size());
  for (std::size_t at = 0; at < plane.size(); ++at) plane[at] = std::uint16_t(picture.bytes[at * 4 + 3] << 8);
  for (int pass = 0; pass < passesOf(glow); ++pass) {
    blurRows(plane, between, picture.width, radiusOf(glow.blurX, scale));
    blurColumns(between, plane, picture.width, radiusOf(glow.blurY, scale));
  }
  return plane;
}

}  // namespace

int reachOf(const Glow& glow, double scale) {
  return glow.inner ? 1 : passesOf(glow) * std::max(radiusOf(glow.blurX, scale), radiusOf(glow.blurY, scale));
}

void addGlow(Pixels& picture, const Glow& glow, double scale) {
  const auto strength = unsigned(within(glow.strength, 255) * 256), alpha = unsigned(within(glow.alpha, 1) * 256);
  unsigned color[] = {channelOf(glow.color, 0), channelOf(glow.color, 1), channelOf(glow.color, 2), 255};
  const bool inner = glow.inner;
  std::uint8_t* pixel = picture.bytes.data();
  for (const unsigned blurred : blurredAlpha(picture, glow, scale)) {
    // With strength 2, a blurred 0x8000 gives 256, cut to 255. Inside, the glow grows as the
    // blurred alpha falls towards the edge.
    const unsigned share = std::min((inner ? 0xFF00 - blurred : blurred) * strength >> 16, 255u);
    if (const unsigned amount = share * alpha >> 8; amount > 0) {
      for (std::size_t index = 0; glow.faintColor && index < 3; ++index)
        color[index] =
            (channelOf(glow.color, index) * share + channelOf(*glow.faintColor, index) * (255 - share)) / 255;
      // Outside, the glow fills only what the pixel leaves uncovered. Inside, it replaces part of
      // the colour in proportion to the pixel's alpha, which stays the same but for rounding.
      const unsigned cover = amount * (inner ? pixel[3] : 255u - pixel[3]) / 255, kept = inner ? 255 - amount : 255;
      for (int index = 0; index < 4; ++index)
        pixel[index] = std::uint8_t((pixel[index] * kept + color[index] * cover) / 255);
    }
    pixel += 4;
  }
}

void colorize(Pixels& picture, const Gradient& gradient, const Box& across) {
  const double angle = std::isfinite(gradient.angle) ? gradient.angle * std::numbers::pi / 180 : 0;
  const double dx = std::cos(angle), dy = std::sin(angle);
  // The extent of the box along the direction; at least 1, as it is a divisor.
  const double length = std::max(1.0, std::abs(dx) * across.width + std::abs(dy) * across.height);
  const double middle = (across.x + across.width / 2) * dx + (across.y + across.height / 2) * dy;
  std::uint8_t* pixel = picture.bytes.data();
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x, pixel += 4) {
      if (pixel[3] == 0) continue;
      // Measured at pixel centres: at 90 degrees over a box 100 high from y = 0, the first row
      // gets 0.005 and the last 0.995.
      const double share = within(0.5 + ((x + 0.5) * dx + (y + 0.5) * dy - middle) / length, 1);
      for (std::size_t index = 0; index < 3; ++index)
        pixel[index] = std::uint8_t(
            std::lerp(double(channelOf(gradient.from, index)), double(channelOf(gradient.to, index)), share) *
            pixel[3] / 255);
    }
}

}  // namespace platform
