#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "objects/ref.h"

namespace platform {

class Shape;

// Whole pixels, from the top-left corner.
struct Area {
  int x = 0, y = 0, width = 0, height = 0;
  bool operator==(const Area&) const = default;
};

// Maps (x, y) to (a * x + c * y + tx, b * x + d * y + ty).
struct Transform2D {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  bool operator==(const Transform2D&) const = default;
};

// Pixels without a life of their own, which worker threads may make and hand over: rows from the top, each pixel as
// red, green, blue, alpha, the colours premultiplied by alpha.
struct Pixels {
  int width = 0, height = 0;
  bool alpha = true;
  std::vector<std::uint8_t> bytes;
};

// More than any picture of the game has, and the most of one that anybody may have made.
inline constexpr std::int64_t MOST_PIXELS = 1 << 26, MOST_PIXELS_FROM_WEB = 1 << 22;

// PNG and JPEG. These five may be called on any thread. Nothing when the bytes are damaged, of another kind, or of more
// pixels.
std::optional<Pixels> decodeImage(std::span<const std::uint8_t> file, std::int64_t mostPixels = MOST_PIXELS);
std::optional<Area> imageSize(std::span<const std::uint8_t> file);  // as its header says, without decoding it
// The part of the picture that lies in the area; straight alpha in the file. Empty when there is no such part.
std::vector<std::uint8_t> encodePng(const Pixels& pixels, const Area& area);
std::vector<std::uint8_t> encodePng(const Pixels& pixels);
// Scaled, in the top-left corner of a picture of this size; what it does not cover is 0.
Pixels fitted(const Pixels& picture, double scaleX, double scaleY, int width, int height);

enum class DrawMode { Normal, Erase };

// A picture in memory. Colours go in and out as straight 0xAARRGGBB. Once disposed, asking for its size throws.
class Bitmap final : public kv_IBase {
 public:
  Bitmap(int width, int height, bool alpha = true, std::uint32_t fill = 0xFFFFFFFF);
  explicit Bitmap(Pixels pixels);
  void dispose() override;
  bool IsUsable() const override { return !IsGone() && width() > 1 && height() > 1; }

  int width() const { return pixels().width; }
  int height() const { return pixels().height; }
  bool hasAlpha() const { return pixels().alpha; }
  const Pixels& pixels() const;
  std::span<std::uint8_t> bytes();
  unsigned revision() const { return m_revision; }  // another one whenever its pixels may have changed

  std::uint32_t pixel(int x, int y) const;  // 0 outside
  void setPixel(int x, int y, std::uint32_t argb);
  void fillRect(const Area& area, std::uint32_t argb);  // replaces, no blending
  void copyPixels(const Bitmap& source, const Area& area, int x, int y);
  void draw(const Bitmap& source, const Transform2D& transform = {}, bool smooth = false);
  void draw(const Shape& shape, const Transform2D& transform = {}, DrawMode mode = DrawMode::Normal);
  void scroll(int dx, int dy);  // what nothing moves onto keeps its pixels
  kv_Ref<Bitmap> clone() const;

 private:
  Area clipped(const Area& area) const;
  std::uint8_t* at(int x, int y);
  void dropAlpha(const Area& area);
  Pixels m_pixels;
  unsigned m_revision = 0;
};

}  // namespace platform
