/*
 * Builds bitmap files in memory, has kv_DecodeBmp read them and compares the pixels or the error
 * message as text. written() lays a Picture out byte by byte, and decoded() turns the result into
 * one string, so a case is a single comparison. One test goes through the depths, headers and
 * compressions that are accepted; the other damages a good file at one place at a time and expects
 * the matching message.
 */
#include "files/bmp_decoder.h"

#include <gtest/gtest.h>

#include "base/bytes.h"

namespace {

// A picture to write: its rows of values from the top, as the file would hold them.
struct Picture {
  unsigned bits;
  std::vector<std::vector<std::uint32_t>> rows;
  std::vector<std::uint32_t> colours;  // 0xRRGGBB
  std::uint32_t compression = 0, headerSize = 40;
  std::vector<std::uint32_t> masks;
  std::string runs;  // in place of the rows
  // A negative value stands for the real number of colours; 0 can thus be written on purpose.
  int coloursUsed = -1;
};

std::string written(const Picture& picture) {
  const int width = int(picture.rows[0].size()), height = int(picture.rows.size());
  kv_ByteWriter out;
  // The 14 bytes of the file header. The filler shows that the decoder finds the pixels without
  // the sizes and the offset given here.
  out.bytes = "BM" + std::string(12, '\xEE');  // sizes and offset count for nothing
  out.u32(picture.headerSize);
  if (picture.headerSize == 12) {
    // The short header has 16-bit fields and no room for compression or a number of colours.
    for (int value : {width, height, 1, int(picture.bits)}) out.i16(std::int16_t(value));
  } else {
    out.i32(width), out.i32(height), out.u16(1), out.u16(std::uint16_t(picture.bits)), out.u32(picture.compression);
    for (int i = 0; i < 3; ++i) out.u32(0xEEEEEEEE);
    out.u32(std::uint32_t(picture.coloursUsed < 0 ? int(picture.colours.size()) : picture.coloursUsed)), out.u32(0);
  }
  for (const std::uint32_t mask : picture.masks) out.u32(mask);
  // In a longer header the masks lie inside it, right behind the first 40 bytes; the rest is
  // filled with zeros up to 14 + headerSize.
  if (picture.headerSize > 40) out.bytes.resize(14 + picture.headerSize);
  // The lowest byte goes first, so a colour is stored as blue, green, red, with a fourth byte
  // except after the short header.
  for (const std::uint32_t colour : picture.colours)
    for (int i = 0; i < (picture.headerSize == 12 ? 3 : 4); ++i) out.u8(std::uint8_t(colour >> i * 8));
  if (!picture.runs.empty()) return out.bytes + picture.runs;
  // Rows are stored from the bottom up.
  for (auto row = picture.rows.rbegin(); row != picture.rows.rend(); ++row) {
    // A row is filled up to whole groups of 4 bytes: 5 pixels of 24 bits are 120 bits, (120 + 31)
    // / 32 * 4 = 16 bytes, one of them padding.
    std::string bytes((row->size() * picture.bits + 31) / 32 * 4, '\0');
    for (std::size_t i = 0; i < row->size() * picture.bits; ++i) {
      const std::uint32_t value = (*row)[i / picture.bits], bit = i % picture.bits;
      // Below 8 bits the first pixel takes the highest bits of a byte, so 1 and 2 at 4 bits make
      // 0x12. From 8 bits on, values are written lowest byte first.
      if (picture.bits < 8) bytes[i / 8] |= char((value >> (picture.bits - 1 - bit) & 1) << (7 - i % 8));
      else bytes[i / 8] |= char((value >> bit & 1) << i % 8);
    }
    out.bytes += bytes;
  }
  return out.bytes;
}

// Its colours from the top, "ff0000 00ff00/…", or the message.
std::string decoded(const std::string& file) {
  std::string message, text;
  const auto pixels = kv_DecodeBmp(file, message);
  if (!pixels) return message;
  for (std::size_t i = 0; i < pixels->bytes.size(); i += 4) {
    char colour[16];
    std::snprintf(colour, sizeof colour, "%02x%02x%02x", pixels->bytes[i], pixels->bytes[i + 1], pixels->bytes[i + 2]);
    EXPECT_EQ(pixels->bytes[i + 3], 255);
    text += colour;
    // Each pixel thus takes seven characters, six digits and a separator, and "/" closes a row.
    text += (i / 4 + 1) % std::size_t(pixels->width) ? " " : "/";
  }
  return text;
}

TEST(BmpDecoder, EveryKindGivesItsSourcePixels) {
  using namespace std::string_literals;
  const std::vector<std::uint32_t> palette = {0x102030, 0xFF0000, 0x00FF00};
  const std::string three = "ff0000 00ff00 102030/102030 102030 ff0000/";
  const Picture indexed{.bits = 8, .rows = {{1, 2, 0}, {0, 0, 1}}, .colours = palette};
  std::vector<std::uint32_t> all(256, 0x445566);
  std::copy(palette.begin(), palette.end(), all.begin());
  const auto with = [&](auto change) {
    Picture picture = indexed;
    change(picture);
    return decoded(written(picture));
  };
  EXPECT_EQ(decoded(written(indexed)), three);
  EXPECT_EQ(with([](Picture& p) { p.bits = 4; }), three);
  // With no number of colours in the header, 8 bits mean a full palette of 256. A stored 0 in the
  // long header means the same.
  EXPECT_EQ(with([&](Picture& p) { p.headerSize = 12, p.colours = all; }), three);
  EXPECT_EQ(with([&](Picture& p) { p.colours = all, p.coloursUsed = 0; }), three);
  // Index 200 lies behind the three colours and comes out black.
  EXPECT_EQ(with([](Picture& p) { p.rows = {{200, 1}}; }), "000000 ff0000/");
  // Rows from the bottom: a run and a literal, the rest of a run that is too long, a padded literal.
  EXPECT_EQ(with([](Picture& p) {
              // The top row reads as 0 3, a literal of three values, then 1 2 0 and a 0 that makes
              // the length even; 0 0 ends the row. The s suffix is needed because the data holds
              // zero bytes, at which a plain literal would be cut off.
              p.compression = 1, p.runs =
                                     "\2\0\0\1\1\0\0\0"
                                     "\0\3\1\2\0\0\0\0"s;
            }),
            three);
  // A run of nine in a row of three is cut at the row's end and does not spill into the row above.
  EXPECT_EQ(with([](Picture& p) { p.compression = 1, p.runs = "\x9\1\0\0\3\2\0\0"s; }),
            "00ff00 00ff00 00ff00/ff0000 ff0000 ff0000/");
  EXPECT_EQ(with([](Picture& p) {
              p.bits = 4, p.compression = 2,
              p.runs =
                  "\2\0\0\1\x10\0\0\0"
                  "\0\3\x12\0\0\0"s;
            }),
            three);

  // 36 pixels need more than one group of 32 bits, so this reads across the border between two
  // groups.
  EXPECT_EQ(decoded(written({.bits = 1, .rows = {std::vector<std::uint32_t>(36, 1)}, .colours = {0, 0xFFFFFF}})).size(),
            36u * 7);
  EXPECT_EQ(decoded(written({.bits = 24, .rows = {{0xFF0000, 1, 2, 3, 0xABCDEF}, {4, 5, 6, 7, 8}}})),
            "ff0000 000001 000002 000003 abcdef/000004 000005 000006 000007 000008/");
  // Five bits are stretched to 255: 16 * 255 / 31 is 131, or 0x83. The top bit of 0x8010 has no
  // effect.
  EXPECT_EQ(decoded(written({.bits = 16, .rows = {{0x7C00, 0x03E0, 0x8010}}})), "ff0000 00ff00 000083/");
  EXPECT_EQ(decoded(written({.bits = 32, .rows = {{0x00FF0080}}})), "ff0080/");
  const Picture masked{
      .bits = 16, .rows = {{0xF800, 0x07E0, 0x001F}}, .compression = 3, .masks = {0xF800, 0x07E0, 0x001F}};
  EXPECT_EQ(decoded(written(masked)), "ff0000 00ff00 0000ff/");
  Picture longHeader = masked;
  longHeader.headerSize = 108;
  EXPECT_EQ(decoded(written(longHeader)), "ff0000 00ff00 0000ff/");
}

TEST(BmpDecoder, DamagedFilesAreRefused) {
  const std::string file = written({.bits = 24, .rows = {{1, 2, 3}, {4, 5, 6}}});
  // The whole file has 14 + 40 + 2 * 12 = 78 bytes, and every shorter beginning of it must fail.
  for (std::size_t size = 0; size < file.size(); ++size) {
    std::string message;
    EXPECT_FALSE(kv_DecodeBmp(file.substr(0, size), message)) << size;
  }
  // Works on a copy, so each case differs from the good file in one place. Offset 14 is the header
  // size, 18 the width, 22 the height and 28 the bits per pixel.
  const auto changed = [&](std::size_t at, const std::string& bytes) {
    std::string other = file;
    return decoded(other.replace(at, bytes.size(), bytes));
  };
  EXPECT_EQ(decoded("BM"), "invalid file header");
  EXPECT_EQ(changed(0, "MB"), "invalid bitmap header type");
  EXPECT_EQ(changed(14, "\3"), "invalid core header");
  EXPECT_EQ(changed(14, "\xFF\xFF\xFF\xFF"), "invalid info header");
  EXPECT_EQ(changed(18, "\xFF\xFF\xFF\x7F"), "invalid image size");
  EXPECT_EQ(changed(22, "\xFE\xFF\xFF\xFF"), "invalid image size");  // rows from the top
  // Three rows need 36 bytes of pixels, but the file holds 24.
  EXPECT_EQ(changed(22, "\3"), "invalid image data");
  EXPECT_EQ(changed(28, "\2"), "invalid bits per pixel : 2");
  const auto masks = [](std::vector<std::uint32_t> masks) {
    return decoded(written({.bits = 32, .rows = {{1}}, .compression = 3, .masks = std::move(masks)}));
  };
  // One mask is empty here. In the next case the last mask is nine bits wide and overlaps the
  // second.
  EXPECT_EQ(masks({0xFF, 0xFF00, 0}), "invalid bit fields");
  EXPECT_EQ(masks({0xFF, 0xFF00, 0x1FF00}), "invalid bit fields");
}

}  // namespace
