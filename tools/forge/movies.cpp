/*
 * Draws short films from XML and writes each as an FLV file. A shot is painted once, and its
 * pictures are views of that drawing which move across it. After each picture goes the piece of
 * sound for the same span, so the tags stay in the order of their times. Time is counted in
 * pictures from the start of the movie and runs on from shot to shot.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/bytes.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/pictures/painter.h"
#include "forge/sounds/synthesizer.h"
#include "platform/deflate.h"

// The root of a source is like that of drawings (painter.h), and holds movies:
//   <movie file="intro.flv" size="640,360" pictures="12">               in pixels, so many pictures a second
//     <shot seconds="1" size="760,420" from="0,60" to="120,0">…</shot>  a drawing's parts, and how the view moves
//     <note pitch="523" at="0.5"/>                                      a bell, in hertz and seconds
//   </movie>

namespace {

using platform::Bitmap;

// The sound tags name this rate by RATE_22050, so the two must change together.
constexpr int SOUND_RATE = 22050;

// An FLV file with pictures of the kind that was made for recording screens, and plain samples: both need no encoder.
class Flv {
 public:
  Flv(int width, int height) : m_width(width), m_height(height) {
    m_file.bytes = std::string("FLV\x01\x05", 5);  // with sound and pictures
    m_file.u32(9);
    m_file.u32(0);
  }

  void addPicture(int ms, const Bitmap& drawing, int left, int top) {
    constexpr int SIDE = 128, COMPLETE = 0x10, SCREEN = 3;
    kv_ByteWriter tag(std::endian::big);
    tag.u8(COMPLETE | SCREEN);
    // The upper four bits hold the side of a block in 16ths, less one, and the lower twelve the
    // width: 7 and 640 make 0x7280. So a movie has to be less than 4096 wide, and as its height is
    // packed alike, less than 4096 high.
    tag.u16(std::uint16_t((SIDE / 16 - 1) << 12 | m_width));
    tag.u16(std::uint16_t((SIDE / 16 - 1) << 12 | m_height));
    // From the lower left corner, upwards.
    for (int y = 0; y < m_height; y += SIDE)
      for (int x = 0; x < m_width; x += SIDE) {
        const std::string block = compressed(blockOf(drawing, left + x, top + m_height - 1 - y,
                                                     std::min(SIDE, m_width - x), std::min(SIDE, m_height - y)));
        tag.u16(std::uint16_t(block.size()));
        tag.bytes += block;
      }
    add(9, ms, tag.bytes);
  }

  void addSound(int ms, std::span<const float> samples) {
    constexpr int PLAIN = 3, RATE_22050 = 2, WORDS = 1;
    // Plain samples of this format are little-endian, unlike the numbers in the rest of the file,
    // so this writer isn't set to big-endian.
    kv_ByteWriter tag;
    tag.u8(PLAIN << 4 | RATE_22050 << 2 | WORDS << 1);
    for (const float sample : samples) tag.u16(std::uint16_t(std::lround(std::clamp(sample, -1.f, 1.f) * 32767)));
    add(8, ms, tag.bytes);
  }

  const std::string& bytes() const { return m_file.bytes; }

 private:
  void add(int kind, int ms, const std::string& content) {
    const auto u24 = [&](std::size_t value) {
      m_file.u8(std::uint8_t(value >> 16));
      m_file.u16(std::uint16_t(value));
    };
    m_file.u8(std::uint8_t(kind));
    u24(content.size());
    u24(std::size_t(ms));
    // These four bytes are the upper byte of the time and the number of the stream, both 0. So a
    // time has to fit into 24 bits, some 4.6 hours.
    m_file.u32(0);
    m_file.bytes += content;
    // The size that follows a tag includes its head of 11 bytes: 1 for the kind, 3 each for length
    // and time, and the 4 zeros.
    m_file.u32(std::uint32_t(content.size() + 11));
  }

  static std::string blockOf(const Bitmap& drawing, int left, int bottom, int width, int height) {
    std::string block;
    for (int y = bottom; y > bottom - height; --y)
      for (int x = left; x < left + width; ++x) {
        const std::uint32_t colour = drawing.pixel(x, y);
        for (const int shift : {0, 8, 16}) block += char(colour >> shift);
      }
    return block;
  }

  // The zlib form wants two bytes before the deflated data and the Adler-32 sum of the plain bytes
  // after it. A single byte 97 makes both sums 98, so 0x00620062; the cast keeps bytes above 127
  // from counting as negative.
  static std::string compressed(const std::string& bytes) {
    constexpr std::uint32_t MODULUS = 65521;
    std::uint32_t sum = 1, sums = 0;
    for (const char byte : bytes) {
      sum = (sum + std::uint8_t(byte)) % MODULUS;
      sums = (sums + sum) % MODULUS;
    }
    kv_ByteWriter zlib(std::endian::big);
    zlib.bytes = "\x78\x9C" + platform::deflate(bytes);
    zlib.u32(sums << 16 | sum);
    return zlib.bytes;
  }

  const int m_width, m_height;
  kv_ByteWriter m_file{std::endian::big};
};

Recording soundOf(pugi::xml_node movie) {
  Score score{.rate = SOUND_RATE, .echo = 0.3};
  for (const pugi::xml_node note : movie.children("note")) {
    const double pitch = note.attribute("pitch").as_double();
    score.tones.push_back({{.wave = Wave::Bell, .pitch = pitch, .endPitch = pitch}, note.attribute("at").as_double()});
  }
  return score.tones.empty() ? Recording() : synthesize(score);
}

}  // namespace

void forgeMovies(const std::string& source, const std::string& folder) {
  const Painter painter(source);
  for (const pugi::xml_node movie : painter.root().children("movie")) {
    const auto [width, height] = numbersOf<2>(movie, "size");
    const int rate = movie.attribute("pictures").as_int(12);
    Flv file{int(width), int(height)};
    Recording sound = soundOf(movie);
    int picture = 0;
    for (const pugi::xml_node shot : movie.children("shot")) {
      const auto [shotWidth, shotHeight] = numbersOf<2>(shot, "size");
      const auto [fromX, fromY] = numbersOf<2>(shot, "from");
      const auto [toX, toY] = numbersOf<2>(shot, "to");
      const auto drawing = kv_Make<Bitmap>(int(shotWidth), int(shotHeight), false, 0);
      painter.paint(*drawing, shot);
      const int count = int(std::lround(shot.attribute("seconds").as_double() * rate));
      for (int i = 0; i < count; ++i, ++picture) {
        // Dividing by count - 1 lets the last picture show exactly the end of the move; a lone
        // picture stays at its start.
        const double way = count > 1 ? double(i) / (count - 1) : 0;
        // Times come from the picture's number, so rounding doesn't add up: at 12 a second they
        // are 0, 83, 166, 250.
        file.addPicture(picture * 1000 / rate, *drawing, int(std::lround(std::lerp(fromX, toX, way))),
                        int(std::lround(std::lerp(fromY, toY, way))));
        // The sound lies between the pictures, and ends with them.
        sound.left.resize(std::max(sound.left.size(), std::size_t((picture + 1) * SOUND_RATE / rate)));
        // Each piece begins where the one before it ended, so no sample is lost or doubled: at 12
        // a second the first ends at 1837 and the second at 3675. Sound that outlasts the last
        // picture isn't written.
        const std::size_t begin = std::size_t(picture * SOUND_RATE / rate),
                          end = std::size_t((picture + 1) * SOUND_RATE / rate);
        file.addSound(picture * 1000 / rate, std::span(sound.left).subspan(begin, end - begin));
      }
    }
    if (picture == 0) throw std::runtime_error(fmt::format("{}: a movie has no pictures", source));
    writeOrThrow(folder + "/" + movie.attribute("file").value(), file.bytes());
  }
}
