#include <SDL_image.h>
#include <png.h>

#include <algorithm>
#include <memory>
#include <mutex>

#include "platform/pictures/bitmap.h"

namespace platform {

namespace {

constexpr int LARGEST_SIDE = 16384;
constexpr std::int64_t MOST_PIXELS = 1 << 26;

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

enum class Kind { None, Png, Jpeg };

Kind kindOf(std::span<const std::uint8_t> file) {
  constexpr std::uint8_t png[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
  if (file.size() > 24 && std::ranges::equal(file.first(8), png)) return Kind::Png;
  return file.size() > 4 && file[0] == 0xFF && file[1] == 0xD8 ? Kind::Jpeg : Kind::None;
}

// The decoders would reserve whatever the header asks for, so it is looked at first.
bool sane(std::int64_t width, std::int64_t height) {
  return width > 0 && height > 0 && width <= LARGEST_SIDE && height <= LARGEST_SIDE && width * height <= MOST_PIXELS;
}

std::optional<Area> pngSize(std::span<const std::uint8_t> file) {
  const auto number = [&](std::size_t at) {
    return std::int64_t(file[at]) << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
  };
  if (!sane(number(16), number(20))) return std::nullopt;
  return Area{0, 0, int(number(16)), int(number(20))};
}

std::optional<Area> jpegSize(std::span<const std::uint8_t> file) {
  const auto number = [&](std::size_t at) { return int(file[at]) << 8 | file[at + 1]; };
  for (std::size_t at = 2; at + 9 < file.size() && file[at] == 0xFF;) {
    const int marker = file[at + 1];
    const bool startOfFrame = marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
    if (startOfFrame) {
      const Area size{0, 0, number(at + 7), number(at + 5)};
      return sane(size.width, size.height) ? std::optional(size) : std::nullopt;
    }
    at += marker == 0xFF ? 1 : 2 + std::size_t(number(at + 2));
  }
  return std::nullopt;
}

void premultiply(Pixels& pixels) {
  for (std::size_t i = 0; i < pixels.bytes.size(); i += 4) {
    std::uint8_t* p = &pixels.bytes[i];
    if (p[3] == 255) continue;
    for (int c = 0; c < 3; ++c) p[c] = std::uint8_t((p[c] * p[3] + 127) / 255);
  }
}

// Straight into the pixels' own memory: most of a large picture's time is the first touch of memory, not its decoding.
std::optional<Pixels> decodePng(std::span<const std::uint8_t> file) {
  png_image image{.version = PNG_IMAGE_VERSION};
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return std::nullopt;
  image.format = PNG_FORMAT_RGBA;
  Pixels pixels{int(image.width), int(image.height), true, std::vector<std::uint8_t>(PNG_IMAGE_SIZE(image))};
  if (!png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr)) return std::nullopt;
  premultiply(pixels);
  return pixels;
}

std::optional<Pixels> decodeJpeg(std::span<const std::uint8_t> file) {
  static std::once_flag once;
  std::call_once(once, [] { IMG_Init(IMG_INIT_JPG); });
  const Surface loaded(IMG_LoadTyped_RW(SDL_RWFromConstMem(file.data(), int(file.size())), 1, "JPG"), SDL_FreeSurface);
  const Surface surface(loaded ? SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr,
                        SDL_FreeSurface);
  if (!surface) return std::nullopt;

  Pixels pixels{surface->w, surface->h, false, {}};
  const std::ptrdiff_t row = std::ptrdiff_t(pixels.width) * 4;
  pixels.bytes.reserve(std::size_t(row * pixels.height));  // not filled with zeros first
  for (int y = 0; y < pixels.height; ++y) {
    const auto* const start = static_cast<const std::uint8_t*>(surface->pixels) + std::ptrdiff_t(y) * surface->pitch;
    pixels.bytes.insert(pixels.bytes.end(), start, start + row);
  }
  return pixels;
}

}  // namespace

std::optional<Area> imageSize(std::span<const std::uint8_t> file) {
  switch (kindOf(file)) {
    case Kind::Png:
      return pngSize(file);
    case Kind::Jpeg:
      return jpegSize(file);
    case Kind::None:
      break;
  }
  return std::nullopt;
}

std::optional<Pixels> decodeImage(std::span<const std::uint8_t> file) {
  if (!imageSize(file)) return std::nullopt;
  return kindOf(file) == Kind::Png ? decodePng(file) : decodeJpeg(file);
}

}  // namespace platform
