/*
 * Decodes a BMP file into rows of four bytes a pixel: red, green, blue and an alpha of 255.
 * decode() goes forward through one reader, from the headers over masks and colour table to the
 * rows, so each step must leave the reader where the next one starts. A row first becomes a list
 * of values, then colours, then bytes. Damage found on the way is thrown as Damaged and turned
 * into a message at the end.
 */
#include "files/bmp_decoder.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <stdexcept>

#include "base/bytes.h"

namespace {

enum : std::uint32_t { COMP_RGB, COMP_RLE8, COMP_RLE4, COMP_BITFIELDS };
enum : std::uint32_t { BITMAP_CORE_HEADER_SIZE = 12, BITMAP_INFO_HEADER_SIZE = 40, HEADER_WITH_MASKS_SIZE = 52 };
constexpr int LONGEST_SIDE = 16'384;
constexpr std::int64_t MOST_PIXELS = 1 << 26;

// A type of its own, so that kv_DecodeBmp() catches damage to the file and lets other exceptions,
// such as a lack of memory, through.
struct Damaged : std::runtime_error {
  using std::runtime_error::runtime_error;
};
void require(bool condition, const char* message) {
  if (!condition) throw Damaged(message);
}

using Values = std::vector<std::uint32_t>;  // one a pixel: an index, later a colour in the bits of the masks

struct Header {
  std::uint32_t size;
  int width, height;
  unsigned bits;
  std::uint32_t compression = COMP_RGB, coloursUsed = 0;
  std::uint32_t masks[3] = {};  // red, green, blue

  bool isIndexed() const { return bits <= 8; }
  bool isRunLength() const {
    return (bits == 8 && compression == COMP_RLE8) || (bits == 4 && compression == COMP_RLE4);
  }
  // Rows are padded to whole groups of 4 bytes: 3 pixels of 24 bits are 72 bits, (72 + 31) / 32 is
  // 3, so the row takes 12 bytes.
  std::size_t rowSize() const { return (std::size_t(width) * bits + 31) / 32 * 4; }
};

Header readHeader(kv_ByteReader& in) {
  Header header{.size = in.u32()};
  require(header.size >= BITMAP_CORE_HEADER_SIZE, "invalid core header");
  const bool isCore = header.size == BITMAP_CORE_HEADER_SIZE;
  // The size counts its own 4 bytes. A reader of just the header keeps the fields inside it, and
  // leaves the outer one behind a header of whatever length.
  kv_ByteReader fields(in.bytes(header.size - 4));
  header.width = isCore ? fields.i16() : fields.i32();
  header.height = isCore ? fields.i16() : fields.i32();
  fields.skip(2);
  header.bits = fields.u16();
  if (!isCore) {
    header.compression = fields.u32();
    fields.skip(12);
    header.coloursUsed = fields.u32();
    fields.skip(4);
  }
  require(in.ok() && fields.ok(), isCore ? "invalid core header" : "invalid info header");
  // Read after the check, as they may be absent: a header of 40 bytes has nothing left here, one
  // of 52 has exactly the three masks.
  for (std::uint32_t& mask : header.masks)
    if (fields.left() >= 4) mask = fields.u32();
  return header;
}

void chooseMasks(Header& header, kv_ByteReader& in) {
  const auto set = [&](std::uint32_t red, std::uint32_t green, std::uint32_t blue) {
    header.masks[0] = red, header.masks[1] = green, header.masks[2] = blue;
  };
  // Elsewhere masks from the header are replaced by the usual ones. With a short header they stand
  // behind it and have to be read before the colour table.
  const bool hasMasks = (header.bits == 16 || header.bits == 32) && header.compression != COMP_RGB;
  if (!hasMasks && header.bits == 16) set(0x7C00, 0x03E0, 0x001F);
  else if (!hasMasks) set(0xFF0000, 0xFF00, 0xFF);
  else if (header.compression == COMP_BITFIELDS && header.size < HEADER_WITH_MASKS_SIZE)
    for (std::uint32_t& mask : header.masks) mask = in.u32();
  const auto [red, green, blue] = header.masks;
  // paintRow() divides by the shifted mask, so none may be 0.
  require(in.ok() && red && green && blue && !(red & green) && !(red & blue) && !(green & blue), "invalid bit fields");
}

Values readColourTable(const Header& header, kv_ByteReader& in) {
  const std::size_t entry = header.size == BITMAP_CORE_HEADER_SIZE ? 3 : 4;
  // A count of 0 means a full table, 16 colours for 4 bits.
  Values colours(in.count(header.coloursUsed ? header.coloursUsed : 1u << header.bits, entry));
  for (std::uint32_t& colour : colours) {
    const std::string_view bytes = in.bytes(entry);
    // The bytes stand as blue, green, red: 10 20 30 in hex becomes 0x302010, which fits the masks
    // set for indexed pictures. A fourth byte is ignored.
    for (int i = 2; i >= 0 && in.ok(); --i) colour = colour << 8 | std::uint8_t(bytes[std::size_t(i)]);
  }
  require(in.ok(), "invalid image data");
  return colours;
}

// Pixels of fewer than 8 bits stand from the high bits of a byte down, longer ones have their low byte first.
void unpack(std::string_view bytes, unsigned bits, Values& values) {
  // The bytes must hold a whole row; decode() has made sure of that before the first one.
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (bits < 8) {
      const std::size_t bit = i * bits;
      // With 4 bits, byte 0xA7 gives 0xA for pixel 0 (shift 4) and 7 for pixel 1 (shift 0).
      values[i] = std::uint8_t(bytes[bit / 8]) >> (8 - bits - bit % 8) & ((1u << bits) - 1);
      continue;
    }
    values[i] = 0;
    for (unsigned byte = 0; byte < bits / 8; ++byte)
      values[i] |= std::uint32_t(std::uint8_t(bytes[i * bits / 8 + byte])) << byte * 8;
  }
}

void readRuns(kv_ByteReader& in, unsigned bits, Values& values) {
  std::size_t filled = 0;
  const auto add = [&](std::uint32_t value) {
    // Pixels beyond the width are dropped.
    if (filled < values.size()) values[filled++] = value;
  };
  const auto half = [bits](std::uint8_t byte, unsigned i) {
    return bits == 8 ? byte : i % 2 ? byte & 15u : byte >> 4u;
  };
  while (in.ok()) {
    const std::uint8_t count = in.u8(), second = in.u8();
    // With 4 bits a run alternates between both halves: count 5 and byte 0xA7 give A, 7, A, 7, A.
    for (unsigned i = 0; i < count; ++i) add(half(second, i));
    if (count > 0) continue;
    if (second == 0) break;
    // Literal pixels are padded to an even number of bytes: 5 pixels of 4 bits take 3 bytes and
    // one to skip.
    const unsigned size = (second * bits + 7) / 8;
    const std::string_view literal = in.bytes(size);
    in.skip(size % 2);
    for (unsigned i = 0; i < second && in.ok(); ++i) add(half(std::uint8_t(literal[i * bits / 8]), i));
  }
  require(in.ok() && filled == values.size(), "invalid image data");
}

void paintRow(const Header& header, const Values& values, std::uint8_t* out) {
  for (const std::uint32_t value : values) {
    for (const std::uint32_t mask : header.masks) {
      // Stretches each channel to 0 to 255: under mask 0x7C00 the greatest value is 31, so 31
      // gives 255 and 16 gives 131. The product needs 64 bits because a mask may be almost 32 bits
      // wide.
      const int shift = std::countr_zero(mask);
      *out++ = std::uint8_t(std::uint64_t((value & mask) >> shift) * 255 / (mask >> shift));
    }
    *out++ = 255;
  }
}

platform::Pixels decode(std::string_view file) {
  kv_ByteReader in(file);
  require(file.size() >= 14, "invalid file header");
  require(file.starts_with("BM"), "invalid bitmap header type");
  in.skip(14);
  Header header = readHeader(in);
  const unsigned bits = header.bits;
  if (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32)
    throw Damaged(fmt::format("invalid bits per pixel : {}", bits));
  // Also refuses a negative height. The product is taken in 64 bits, as the sides are checked only
  // one by one before it.
  require(std::min(header.width, header.height) > 0 && std::max(header.width, header.height) <= LONGEST_SIDE &&
              std::int64_t(header.width) * header.height <= MOST_PIXELS,
          "invalid image size");
  chooseMasks(header, in);
  const Values colours = header.isIndexed() ? readColourTable(header, in) : Values();

  // Before memory is taken for the picture: its rows must be there. A run of 255 pixels takes two bytes.
  const std::size_t leastRow = header.isRunLength() ? std::size_t(header.width) / 255 * 2 + 2 : header.rowSize();
  // For runs this is a lower bound, with 2 bytes for the end of the row: 1000 pixels count as 8
  // bytes, though they need at least 10.
  require(in.left() / leastRow >= std::size_t(header.height), "invalid image data");

  platform::Pixels pixels{header.width, header.height, false};
  pixels.bytes.resize(std::size_t(header.width) * std::size_t(header.height) * 4);
  Values values(std::size_t(header.width));
  // The file has the bottom row first, the result the top one.
  for (int y = header.height - 1; y >= 0; --y) {
    if (header.isRunLength()) readRuns(in, bits, values);
    else unpack(in.bytes(header.rowSize()), bits, values);
    // An index beyond the table becomes black.
    if (header.isIndexed())
      for (std::uint32_t& value : values) value = value < colours.size() ? colours[value] : 0;
    paintRow(header, values, pixels.bytes.data() + std::size_t(y) * values.size() * 4);
  }
  return pixels;
}

}  // namespace

std::optional<platform::Pixels> kv_DecodeBmp(std::string_view file, std::string& message) {
  try {
    return decode(file);
  } catch (const Damaged& damaged) {
    message = damaged.what();
    return std::nullopt;
  }
}
