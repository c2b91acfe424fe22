/*
 * Compresses a picture into ETC2 blocks by trying out the tables and keeping the least squared
 * error. encodeEtc2() gathers the 16 texels of each block, column by column, and passes them to
 * writeAlpha(), if wanted, and then to writeColors(). Both pack their result into 64 bits, which
 * write() appends with the highest byte first. The order of the texels matters throughout: texels
 * 0 to 7 are the left half, and the bit positions follow the same count.
 */
#include "forge/pictures/etc2.h"

#include <algorithm>
#include <array>
#include <climits>

// Of the format's ways to write a block only the simplest: two halves side by side, each with a colour and a step of
// brightness for each texel. The colours have 5 bits a channel when they are close to each other, else 4.

namespace {

using Color = std::array<int, 3>;
struct Texel {
  Color color;
  int alpha;
};
using Block = std::array<Texel, 16>;  // column by column

constexpr int brightness[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};
constexpr int alphaSteps[16][8] = {
    {-3, -6, -9, -15, 2, 5, 8, 14}, {-3, -7, -10, -13, 2, 6, 9, 12}, {-2, -5, -8, -13, 1, 4, 7, 12},
    {-2, -4, -6, -13, 1, 3, 5, 12}, {-3, -6, -8, -12, 2, 5, 7, 11},  {-3, -7, -9, -11, 2, 6, 8, 10},
    {-4, -7, -8, -11, 3, 6, 7, 10}, {-3, -5, -8, -11, 2, 4, 7, 10},  {-2, -6, -8, -10, 1, 5, 7, 9},
    {-2, -5, -8, -10, 1, 4, 7, 9},  {-2, -4, -8, -10, 1, 3, 7, 9},   {-2, -5, -7, -10, 1, 4, 6, 9},
    {-3, -4, -7, -10, 2, 3, 6, 9},  {-1, -2, -3, -10, 0, 1, 2, 9},   {-4, -6, -8, -9, 3, 5, 7, 8},
    {-3, -5, -7, -9, 2, 4, 6, 8}};

int square(int value) { return value * value; }

struct Half {
  Color base;
  int table = 0, error = INT_MAX;
  std::array<int, 8> steps{};
};

// Repeats the upper bits below, so that the highest value becomes 255 in both cases: 15 * 17, or
// 31 << 3 | 7.
int expanded(int channel, int bits) { return bits == 4 ? channel * 17 : channel << 3 | channel >> 2; }

// Steps 0 and 1 make a texel brighter, a little or much, 2 and 3 darker.
int errorOf(const Texel& texel, const Color& color, int table, int step) {
  // Bit 0 of the step chooses the larger change and bit 1 the sign: with table 0, steps 0 to 3 are
  // +2, +8, -2 and -8.
  const int change = brightness[table][step & 1] * (step & 2 ? -1 : 1);
  int error = 0;
  for (std::size_t i = 0; i < 3; ++i) error += square(std::clamp(color[i] + change, 0, 255) - texel.color[i]);
  return error;
}

Half encodeHalf(const Texel* texels, int bits) {
  Half best;
  Color sum{}, color;
  for (int i = 0; i < 8; ++i)
    for (std::size_t c = 0; c < 3; ++c) sum[c] += texels[i].color[c];
  for (std::size_t c = 0; c < 3; ++c) {
    // The average, rounded to the nearest of the few levels: 100 with 5 bits gives (3100 + 127) /
    // 255 = 12, which expands to 99. Errors are measured against that 99, the colour that a
    // decoder will see.
    best.base[c] = (sum[c] / 8 * ((1 << bits) - 1) + 127) / 255;
    color[c] = expanded(best.base[c], bits);
  }
  for (int table = 0; table < 8; ++table) {
    Half tried{best.base, table, 0, {}};
    for (std::size_t i = 0; i < 8; ++i) {
      int least = INT_MAX;
      // On equal errors the first step stays, and likewise the first table below.
      for (int step = 0; step < 4; ++step)
        if (const int error = errorOf(texels[i], color, table, step); error < least)
          least = error, tried.steps[i] = step;
      tried.error += least;
    }
    if (tried.error < best.error) best = tried;
  }
  return best;
}

void write(std::string& out, std::uint64_t bits) {
  for (int shift = 56; shift >= 0; shift -= 8) out += char(bits >> shift);
}

void writeColors(std::string& out, const Block& block) {
  // Five bits are tried first, because only their bases show whether the difference fits. If it
  // doesn't, both halves are encoded again, as their tables and steps depend on the base.
  Half left = encodeHalf(&block[0], 5), right = encodeHalf(&block[8], 5);
  // The range of a signed number of 3 bits.
  const auto isClose = [](int a, int b) { return b - a >= -4 && b - a <= 3; };
  const bool areClose = std::ranges::equal(left.base, right.base, isClose);
  if (!areClose) left = encodeHalf(&block[0], 4), right = encodeHalf(&block[8], 4);
  std::uint64_t bits = 0;
  // Each channel fills one byte: 5 bits and a difference of 3, or 4 bits and 4. Left 20 and right
  // 18 give 20 << 3 | 6 = 166. The right base is itself within 0 to 31, so the sum never
  // overflows, which ETC2 would read as another kind of block.
  for (std::size_t c = 0; c < 3; ++c)
    bits = bits << 8 | unsigned(areClose ? left.base[c] << 3 | ((right.base[c] - left.base[c]) & 7)
                                         : left.base[c] << 4 | right.base[c]);
  // The lowest bit stays 0, which means halves side by side rather than one above the other.
  bits = bits << 8 | unsigned(left.table << 5 | right.table << 2 | int(areClose) << 1);
  std::uint32_t high = 0, low = 0;
  for (std::size_t i = 0; i < 16; ++i) {
    const int step = i < 8 ? left.steps[i] : right.steps[i - 8];
    // The two bits of a step lie apart: the signs of all texels in the upper 16 bits, the sizes in
    // the lower.
    high |= unsigned(step >> 1) << i;
    low |= unsigned(step & 1) << i;
  }
  write(out, bits << 32 | high << 16 | low);
}

void writeAlpha(std::string& out, const Block& block) {
  const auto [least, most] = std::ranges::minmax(block, {}, &Texel::alpha);
  // Only the middle of the range is tried as base, with each table and each factor from 1 to 15.
  // In an opaque block it is 255, and positive steps clamp to 255, so the first try has no error.
  const int base = (least.alpha + most.alpha) / 2;
  std::uint64_t best = 0;
  for (int table = 0, bestError = INT_MAX; table < 16; ++table)
    for (int factor = 1; factor < 16; ++factor) {
      // Base, factor and table take 16 bits; the 16 steps of 3 bits push them up to the top of the
      // 64.
      std::uint64_t bits = std::uint64_t(base << 8 | factor << 4 | table);
      int error = 0;
      for (const Texel& texel : block) {
        const auto distance = [&](int step) { return square(std::clamp(base + step * factor, 0, 255) - texel.alpha); };
        const auto step = std::ranges::min_element(alphaSteps[table], {}, distance);
        error += distance(*step);
        bits = bits << 3 | std::uint64_t(step - alphaSteps[table]);
      }
      if (error < bestError) bestError = error, best = bits;
    }
  write(out, best);
}

}  // namespace

std::string encodeEtc2(const Texels& picture, bool alpha) {
  std::string out;
  for (int y = 0; y < picture.height; y += 4)
    for (int x = 0; x < picture.width; x += 4) {
      Block block;
      for (int i = 0; i < 16; ++i) {
        // i / 4 is the column and i % 4 the row. Sides that are not multiples of 4 would lead past
        // the row or the picture here.
        const std::uint32_t argb = picture.argb[std::size_t((y + i % 4) * picture.width + x + i / 4)];
        block[std::size_t(i)] = {{int(argb >> 16 & 255), int(argb >> 8 & 255), int(argb & 255)}, int(argb >> 24)};
      }
      // The format wants the alpha half of a block before its colours.
      if (alpha) writeAlpha(out, block);
      writeColors(out, block);
    }
  return out;
}
