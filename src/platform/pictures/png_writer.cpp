/*
 * Cuts an area out of a picture and packs it into a PNG file in memory. The rows are copied with a
 * filter byte before each, their colours are freed of the alpha multiplied into them, and all of
 * them are compressed at once into a single chunk. The chunks must follow in the order header,
 * pixels, end.
 */
#include <libdeflate.h>

#include <algorithm>
#include <memory>
#include <new>
#include <span>
#include <string_view>

#include "platform/pictures/bitmap.h"

namespace platform {

namespace {

using Bytes = std::vector<std::uint8_t>;

// Highest byte first, as PNG wants it: 258 becomes 0, 0, 1, 2.
void addNumber(Bytes& to, std::uint32_t number) {
  for (const int shift : {24, 16, 8, 0}) to.push_back(std::uint8_t(number >> shift));
}

// The length counts the content alone, but the checksum covers the type as well, so it starts
// behind the length.
void addChunk(Bytes& file, std::string_view type, std::span<const std::uint8_t> content) {
  addNumber(file, std::uint32_t(content.size()));
  const std::size_t start = file.size();
  file.insert(file.end(), type.begin(), type.end());
  file.insert(file.end(), content.begin(), content.end());
  addNumber(file, libdeflate_crc32(0, &file[start], file.size() - start));
}

// Divides the colours by alpha, rounded to nearest: 64 at alpha 128 gives (16320 + 64) / 128 =
// 128. Alpha 0 would divide by zero, and a colour above its alpha is held at 255.
void makeStraight(std::span<std::uint8_t> pixels) {
  for (std::size_t i = 0; i < pixels.size(); i += 4) {
    std::uint8_t* p = &pixels[i];
    if (p[3] == 255 || p[3] == 0) continue;
    for (int c = 0; c < 3; ++c) p[c] = std::uint8_t(std::min((p[c] * 255 + p[3] / 2) / p[3], 255));
  }
}

void addPixels(Bytes& file, const Bytes& rows) {
  constexpr int LEVEL = 3;  // most pictures are drawn, and few are kept for long
  const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
      libdeflate_alloc_compressor(LEVEL), libdeflate_free_compressor);
  if (!compressor) throw std::bad_alloc();
  // The bound for the worst case, so the compressor cannot run out of room.
  const std::size_t most = libdeflate_zlib_compress_bound(compressor.get(), rows.size());
  const std::unique_ptr<std::uint8_t[]> room(new std::uint8_t[most]);  // not filled with zeros
  addChunk(file, "IDAT",
           {room.get(), libdeflate_zlib_compress(compressor.get(), rows.data(), rows.size(), room.get(), most)});
}

}  // namespace

// The area is clipped to the picture first; if nothing is left, the result is empty, not a file
// without pixels.
Bytes encodePng(const Pixels& pixels, const Area& area) {
  const int left = std::max(area.x, 0), top = std::max(area.y, 0);
  const int right = std::min(area.x + area.width, pixels.width), bottom = std::min(area.y + area.height, pixels.height);
  if (left >= right || top >= bottom) return {};

  constexpr std::uint8_t UNFILTERED = 0;
  const std::size_t size = std::size_t(right - left) * 4;
  Bytes rows;
  rows.reserve((size + 1) * std::size_t(bottom - top));
  for (int y = top; y < bottom; ++y) {
    const auto row = pixels.bytes.begin() + (std::ptrdiff_t(y) * pixels.width + left) * 4;
    rows.push_back(UNFILTERED);
    rows.insert(rows.end(), row, row + std::ptrdiff_t(size));
    // Only the copy is changed, and the filter byte before it is left out.
    makeStraight(std::span(rows).last(size));
  }

  Bytes file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'}, header;
  addNumber(header, std::uint32_t(right - left));
  addNumber(header, std::uint32_t(bottom - top));
  constexpr std::uint8_t EIGHT_BITS = 8, RGBA = 6;
  header.insert(header.end(), {EIGHT_BITS, RGBA, 0, 0, 0});
  addChunk(file, "IHDR", header);
  addPixels(file, rows);
  addChunk(file, "IEND", {});
  return file;
}

Bytes encodePng(const Pixels& pixels) { return encodePng(pixels, {0, 0, pixels.width, pixels.height}); }

}  // namespace platform
