#include <png.h>
// This one needs what that includes.
#include <jpeglib.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string_view>

#include "platform/pictures/bitmap.h"

namespace platform {

namespace {

constexpr int LARGEST_SIDE = 16384;

using File = std::span<const std::uint8_t>;

// The size comes from whoever will decode the pixels: another reader could be led to another one.
class Decoder {
 public:
  virtual ~Decoder() = default;
  virtual Area size() const = 0;
  virtual void read(Pixels& pixels) = 0;  // into memory of that size
};

void premultiply(Pixels& pixels) {
  for (std::size_t i = 0; i < pixels.bytes.size(); i += 4) {
    std::uint8_t* p = &pixels.bytes[i];
    if (p[3] == 255) continue;
    for (int c = 0; c < 3; ++c) p[c] = std::uint8_t((p[c] * p[3] + 127) / 255);
  }
}

// The library would pass over chunks before the header, and unpack all texts before it tells the size.
class PngDecoder final : public Decoder {
 public:
  explicit PngDecoder(File file) : m_file(file) {
    require(file.size() > 24 && typeAt(8) == "IHDR");
    m_size = {0, 0, int(numberAt(16)), int(numberAt(20))};
  }
  ~PngDecoder() override { png_image_free(&m_image); }

  Area size() const override { return m_size; }
  void read(Pixels& pixels) override {
    require(isHarmless() && png_image_begin_read_from_memory(&m_image, m_file.data(), m_file.size()));
    require(int(m_image.width) == pixels.width && int(m_image.height) == pixels.height);
    m_image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // else those that tell nothing of their colours come out pale
    m_image.format = PNG_FORMAT_RGBA;
    require(png_image_finish_read(&m_image, nullptr, pixels.bytes.data(), 0, nullptr));
    premultiply(pixels);
  }

 private:
  static void require(bool isFine) {
    if (!isFine) throw std::runtime_error("a damaged PNG");
  }
  std::uint32_t numberAt(std::size_t at) const {
    return std::uint32_t(m_file[at]) << 24 | m_file[at + 1] << 16 | m_file[at + 2] << 8 | m_file[at + 3];
  }
  std::string_view typeAt(std::size_t chunk) const { return {reinterpret_cast<const char*>(&m_file[chunk + 4]), 4}; }

  // The library takes memory for whatever size a chunk claims, and unpacks a text of a few kilobytes to one of 8 MB.
  bool isHarmless() const {
    constexpr int MOST_TEXTS = 8;
    std::size_t at = 8;
    for (int texts = 0; at + 8 <= m_file.size() && typeAt(at) != "IDAT"; at += 12 + std::size_t(numberAt(at))) {
      texts += typeAt(at) == "zTXt" || typeAt(at) == "iTXt";
      if (texts > MOST_TEXTS) return false;
    }
    return at + 8 <= m_file.size();
  }

  const File m_file;
  Area m_size;
  png_image m_image{.version = PNG_IMAGE_VERSION};
};

struct JpegLibrary {
  JpegLibrary() {
    state.err = jpeg_std_error(&errors);
    errors.error_exit = [](j_common_ptr) { throw std::runtime_error("a damaged JPEG"); };
    errors.output_message = [](j_common_ptr) {};  // of what it can mend
    jpeg_create_decompress(&state);
    state.progress = &progress;
    progress.progress_monitor = [](j_common_ptr library) {
      constexpr int MOST_SCANS = 100;  // each goes over the whole picture, and a few bytes are one
      if (reinterpret_cast<j_decompress_ptr>(library)->input_scan_number > MOST_SCANS)
        library->err->error_exit(library);
    };
  }
  ~JpegLibrary() { jpeg_destroy_decompress(&state); }
  JpegLibrary(const JpegLibrary&) = delete;
  JpegLibrary& operator=(const JpegLibrary&) = delete;

  jpeg_decompress_struct state{};
  jpeg_error_mgr errors{};
  jpeg_progress_mgr progress{};
};

class JpegDecoder final : public Decoder {
 public:
  explicit JpegDecoder(File file) {
    jpeg_mem_src(&m_library.state, file.data(), file.size());
    jpeg_read_header(&m_library.state, TRUE);
    m_library.state.out_color_space = isForPrint() ? JCS_CMYK : JCS_EXT_RGBA;
  }

  Area size() const override { return {0, 0, int(m_library.state.image_width), int(m_library.state.image_height)}; }
  void read(Pixels& pixels) override {
    pixels.alpha = false;
    jpeg_start_decompress(&m_library.state);
    for (int y = 0; y < pixels.height; ++y) {
      JSAMPROW row = &pixels.bytes[std::size_t(y) * std::size_t(pixels.width) * 4];
      jpeg_read_scanlines(&m_library.state, &row, 1);
    }
    if (isForPrint()) makeVisible(pixels);
  }

 private:
  bool isForPrint() const { return m_library.state.num_components == 4; }

  // From cyan, magenta, yellow and black to red, green, blue and alpha. Adobe's programs store how much ink is missing.
  void makeVisible(Pixels& pixels) const {
    const int inverted = m_library.state.saw_Adobe_marker ? 0 : 255;
    for (std::size_t i = 0; i < pixels.bytes.size(); i += 4) {
      std::uint8_t* p = &pixels.bytes[i];
      for (int c = 0; c < 3; ++c) p[c] = std::uint8_t((p[c] ^ inverted) * (p[3] ^ inverted) / 255);
      p[3] = 255;
    }
  }

  JpegLibrary m_library;
};

// Null when there is no such picture.
std::unique_ptr<Decoder> decoderOf(File file, std::int64_t mostPixels) try {
  constexpr std::uint8_t PNG[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'}, JPEG[] = {0xFF, 0xD8};
  const auto beginsWith = [&](File mark) {
    return file.size() > mark.size() && std::ranges::equal(file.first(mark.size()), mark);
  };
  std::unique_ptr<Decoder> decoder;
  if (beginsWith(PNG)) decoder = std::make_unique<PngDecoder>(file);
  if (beginsWith(JPEG)) decoder = std::make_unique<JpegDecoder>(file);
  if (!decoder) return nullptr;
  const auto [x, y, width, height] = decoder->size();
  const bool fits = std::min(width, height) > 0 && std::max(width, height) <= LARGEST_SIDE &&
                    std::int64_t(width) * height <= mostPixels;
  return fits ? std::move(decoder) : nullptr;
} catch (const std::runtime_error&) {
  return nullptr;
}

}  // namespace

std::optional<Area> imageSize(File file) {
  const auto decoder = decoderOf(file, MOST_PIXELS);
  return decoder ? std::optional(decoder->size()) : std::nullopt;
}

std::optional<Pixels> decodeImage(File file, std::int64_t mostPixels) try {
  const auto decoder = decoderOf(file, mostPixels);
  if (!decoder) return std::nullopt;
  const auto [x, y, width, height] = decoder->size();
  const std::int64_t size = std::int64_t(width) * height;
  // Several large ones at once would take gigabytes.
  static std::mutex largeOne;
  const auto turn = size > MOST_PIXELS_FROM_WEB ? std::unique_lock(largeOne) : std::unique_lock<std::mutex>();
  Pixels pixels{width, height, true, std::vector<std::uint8_t>(std::size_t(size) * 4)};
  decoder->read(pixels);
  return pixels;
} catch (const std::runtime_error&) {
  return std::nullopt;
}

}  // namespace platform
