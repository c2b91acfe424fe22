#include "platform/deflate.h"

#include <libdeflate.h>

#include <algorithm>
#include <memory>
#include <new>

namespace platform {

std::string deflate(std::string_view bytes) {
  constexpr int LEVEL = 6;
  const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
      libdeflate_alloc_compressor(LEVEL), libdeflate_free_compressor);
  if (!compressor) throw std::bad_alloc();
  std::string deflated(libdeflate_deflate_compress_bound(compressor.get(), bytes.size()), '\0');
  deflated.resize(
      libdeflate_deflate_compress(compressor.get(), bytes.data(), bytes.size(), deflated.data(), deflated.size()));
  return deflated;
}

std::optional<std::string> inflate(std::string_view deflated, std::size_t most) {
  thread_local const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> decompressor(
      libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
  if (!decompressor) throw std::bad_alloc();
  // The data does not tell its size: try a common one, then four times as much. Memory that stays untouched costs
  // nothing, and a small file may have shrunk to a fiftieth.
  constexpr std::size_t SMALL_FILE = 256 << 10;
  for (std::size_t room = 8 * deflated.size() + SMALL_FILE;; room *= 4) {
    room = std::min(room, most);
    const std::unique_ptr<char[]> bytes(new char[room]);
    std::size_t size = 0;
    const auto result =
        libdeflate_deflate_decompress(decompressor.get(), deflated.data(), deflated.size(), bytes.get(), room, &size);
    if (result == LIBDEFLATE_SUCCESS) return std::string(bytes.get(), size);
    if (result != LIBDEFLATE_INSUFFICIENT_SPACE || room == most) return std::nullopt;
  }
}

}  // namespace platform
