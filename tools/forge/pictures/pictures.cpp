/*
 * Makes picture files from lists, a line at a time. forgeTextures() decodes the picture a line
 * names and wraps its pixels, raw or compressed, in a container with a short header. forgeIcons()
 * saves glyphs at once but only collects the discs, which it draws after the last line, when it is
 * known which numbers are still theirs. In both, the function given to forEachLine() returns false
 * for a line it cannot read.
 */
#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <map>
#include <stdexcept>

#include "base/text/string_helper.h"
#include "forge/format.h"
#include "forge/lines.h"
#include "forge/pictures/etc2.h"
#include "forge/pictures/glyph.h"
#include "picture_file.h"
#include "platform/display/text_field.h"
#include "platform/pictures/shape.h"

namespace {

kv_Ref<platform::Bitmap> pictureOf(const std::string& path) {
  const std::string file = readOrThrow(path);
  auto pixels = platform::decodeImage({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
  if (!pixels) throw std::runtime_error(path + ": no PNG or JPEG picture");
  return kv_Make<platform::Bitmap>(std::move(*pixels));
}

// Straight colours. What cannot be seen takes the colour beside it, or edges would get a dark rim where the picture is
// scaled.
Texels texelsOf(const platform::Bitmap& picture) {
  Texels texels{picture.width(), picture.height(), {}};
  for (int y = 0; y < picture.height(); ++y)
    for (int x = 0; x < picture.width(); ++x) {
      const std::uint32_t own = picture.pixel(x, y);
      std::uint32_t seen = own;
      // Looks through the 3 by 3 block around an invisible pixel, row by row from the top left,
      // and stops at the first pixel with any alpha: i = 0 is the one at -1,-1 and i = 5 the one
      // at 1,0.
      for (int i = 0; i < 9 && seen >> 24 == 0; ++i) seen = picture.pixel(x + i % 3 - 1, y + i / 3 - 1);
      // The alpha stays the pixel's own, so what was invisible remains so.
      texels.argb.push_back((own & 0xFF000000) | (seen & 0xFFFFFF));
    }
  return texels;
}

std::string bytesOf(const Texels& texels) {
  std::string bytes;
  for (const std::uint32_t argb : texels.argb)
    for (const int shift : {16, 8, 0, 24}) bytes += char(argb >> shift);
  return bytes;
}

// These values are written into the header as they are, so they belong to the file format.
enum Container : char { RAW = 0, COMPRESSED = 2, COMPRESSED_ALPHA = 4 };

std::string containerOf(const platform::Bitmap& picture, bool isRaw) {
  const auto width = unsigned(picture.width()), height = unsigned(picture.height());
  if (!std::has_single_bit(width) || !std::has_single_bit(height) || width < 4 || height < 4)
    throw std::runtime_error("sides of a texture file are powers of two, from 4 on");
  const Texels texels = texelsOf(picture);
  // One pixel with an alpha below 255 is enough to need the kind with alpha.
  const bool isOpaque = std::ranges::all_of(texels.argb, [](std::uint32_t argb) { return argb >> 24 == 255; });
  const Container kind = isRaw ? RAW : isOpaque ? COMPRESSED : COMPRESSED_ALPHA;
  // The braces make a string of single characters, so the zero bytes stay in it. Sides are stored
  // as exponents, 256 as 8, which is why they must be powers of two.
  const std::string header{'A', 'T', 'F', 0, 0, 0, kind, char(std::countr_zero(width)), char(std::countr_zero(height)),
                           1};
  return header + (isRaw ? bytesOf(texels) : encodeEtc2(texels, !isOpaque));
}

// A disc in the colour, with its number on it.
kv_Ref<platform::Bitmap> icon(int number, int edge, std::uint32_t rgb) {
  auto picture = kv_Make<platform::Bitmap>(edge, edge, true, 0);
  const auto shape = kv_Make<platform::Shape>();
  // With an edge of 64 the disc has a radius of 30. The ring is 2 wide around radius 29, so it
  // ends exactly at the rim of the disc.
  shape->circle(edge / 2.0, edge / 2.0, edge / 2.0 - 2);
  shape->fill(0xFF000000 | rgb);
  shape->circle(edge / 2.0, edge / 2.0, edge / 2.0 - 3);
  shape->stroke(edge / 32.0, 0xFFFFFFFF);
  picture->draw(*shape);
  const auto text = kv_Make<platform::TextField>();
  text->setFormat({.size = edge / 2.5, .color = 0xFFFFFF, .bold = true});
  text->setAutoSize(true);
  text->setText(std::to_string(number));
  picture->draw(*text->draw(),
                {.tx = std::round((edge - text->width()) / 2), .ty = std::round((edge - text->height()) / 2)});
  return picture;
}

}  // namespace

// badge.atf  badge.png  etc2     (or raw)
void forgeTextures(const std::string& source, const std::string& folder) {
  const std::string beside = source.substr(0, source.rfind('/') + 1);
  forEachLine(source, [&](const std::string& name, std::istream& words) {
    std::string from, kind;
    if (!(words >> from >> kind) || (kind != "raw" && kind != "etc2")) return false;
    writeOrThrow(folder + "/" + name, containerOf(*pictureOf(beside + from), kind == "raw"));
    return true;
  });
}

// 64/weapon  1 40  C04040      numbered discs, from the first number to the last, where no later line has chosen
// 64/weapon  7  🔱 🏹          glyphs, from that number on
void forgeIcons(const std::string& source, const std::string& folder) {
  std::map<std::pair<std::string, int>, std::uint32_t> discs;
  const auto save = [&](const platform::Bitmap& picture, const std::string& name, int number) {
    writePictureOrThrow(picture, fmt::format("{}/{}/{}.png", folder, name, number));
  };
  forEachLine(source, [&](const std::string& name, std::istream& words) {
    int number;
    std::string word;
    // The part of the name before the slash is the edge in pixels; std::stoi() below reads
    // "64/weapon" as 64, as it stops at the slash.
    if (!qd_StringHelper::isDigitNumber(name.substr(0, name.find('/'))) || !(words >> number >> word)) return false;
    if (!qd_StringHelper::isDigitNumber(word)) {
      // The first glyph is already in the word, hence the loop that tests at its end. A glyph
      // takes its number from the discs of earlier lines: after "1 40 C04040", two glyphs from 7
      // on leave discs for 1 to 6 and 9 to 40.
      do save(*outlinedGlyph(word, std::stoi(name)), name, number), discs.erase({name, number++});
      while (words >> word);
      return true;
    }
    std::uint32_t rgb;
    // Hexadecimal is switched on only here, after the first number has been read as a decimal one.
    if (!(words >> std::hex >> rgb)) return false;
    // Both ends are included. A later range replaces the colour of an earlier one where they
    // overlap.
    for (const int last = std::stoi(word); number <= last; ++number) discs[{name, number}] = rgb;
    return true;
  });
  for (const auto& [key, rgb] : discs) save(*icon(key.second, std::stoi(key.first), rgb), key.first, key.second);
}
