/*
 * Builds colour matrices and chains them. In a Raw the first 16 numbers are four rows, each making
 * one of red, green, blue and alpha out of all four, and the last four are offsets with 1 as full
 * strength. The object keeps the diagonal apart from the 16 other numbers, and m_isTint says that
 * those are all 0, which shortens combining and comparing. The constructor and raw() convert
 * between both forms. setHue() and its like replace the matrix, while concatHue() and its like
 * pass the same kind to concat().
 */
#include "render/color_matrix.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/bytes.h"
#include "base/maths/math_helper.h"
#include "base/maths/numbers.h"

namespace {

using Raw = kv_ColorMatrix::Raw;
constexpr double r = kv_ColorMatrix::LUMA_R, g = kv_ColorMatrix::LUMA_G, b = kv_ColorMatrix::LUMA_B;

// Offsets come on a scale of 255 and are stored as fractions: 51 becomes 0.2.
Raw advanceColor(double rM, double gM, double bM, double aM, double rO, double gO, double bO, double aO) {
  return {rM, 0, 0, 0, 0, gM, 0, 0, 0, 0, bM, 0, 0, 0, 0, aM, rO / 255, gO / 255, bO / 255, aO / 255};
}

Raw grayScale(double k) { return {k, k, k, 0, k, k, k, 0, k, k, k, 0, 0, 0, 0, 1}; }

// The value counts half turns: 0 gives the identity, since C is 1 and S is 0, and 1 turns by 180
// degrees.
Raw hue(double value) {
  const double angle = value * std::numbers::pi, C = std::cos(angle), S = std::sin(angle);
  return {r + C * (1 - r) - S * r,
          g - C * g - S * g,
          b - C * b + S * (1 - b),
          0,
          r - C * r + 0.143 * S,
          g + C * (1 - g) + 0.140 * S,
          b - C * b - 0.283 * S,
          0,
          r - C * r - S * (1 - r),
          g - C * g + S * g,
          b + C * (1 - b) + S * b,
          0,
          0,
          0,
          0,
          1};
}

Raw saturation(double s) {
  // Mixes the colour with its luma: an s of 0 changes nothing, and -1 gives t = 0 and k = 1, which
  // leaves only the luma.
  const double t = s + 1, k = -s;
  return {k * r + t, k * g, k * b, 0, k * r, k * g + t, k * b, 0, k * r, k * g, k * b + t, 0, 0, 0, 0, 1};
}

Raw contrast(double value) {
  // Keeps the middle fixed: 0.5 gives c = 1.5 and an offset of -64, so 128 becomes 192 - 64 = 128.
  const double c = value + 1, offset = 128 * (1 - c);
  return advanceColor(c, c, c, 1, offset, offset, offset, 0);
}

// Unlike the offsets of advanceColor(), v is already a fraction of full strength.
Raw brightness(double v) { return {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, v, v, v, 0}; }

// The determinant of the factors without a row and a column.
double minorOf(const Raw& m, std::size_t row, std::size_t column) {
  std::array<double, 9> left;
  for (std::size_t i = 0, n = 0; i < 16; ++i)
    if (i / 4 != row && i % 4 != column) left[n++] = m[i];
  const auto& [a, b, c, d, e, f, g, h, i] = left;
  return a * (e * i - f * h) - b * (d * i - f * g) + c * (d * h - e * g);
}

}  // namespace

kv_ColorMatrix::kv_ColorMatrix(const Raw& m) : m_redGreen{m[0], m[5]}, m_blueAlpha{m[10], m[15]} {
  std::size_t n = 0;
  // Skips 0, 5, 10 and 15, the diagonal, so m_rest holds 1-4, 6-9, 11-14 and 16-19 in this order,
  // on which raw() and combineWithTint() rely.
  for (std::size_t i = 0; i < m.size(); ++i)
    if (i >= 16 || i % 5 != 0) m_rest[n++] = m[i];
  m_isTint = m_rest == std::array<double, 16>{};
}

kv_ColorMatrix::Raw kv_ColorMatrix::raw() const {
  Raw m{m_redGreen[0]};
  m[5] = m_redGreen[1], m[10] = m_blueAlpha[0], m[15] = m_blueAlpha[1];
  if (m_isTint) return m;
  for (std::size_t run = 0; run < 4; ++run) std::copy_n(&m_rest[4 * run], 4, &m[5 * run + 1]);  // behind each of those
  return m;
}

void kv_ColorMatrix::set(int i, double value) {
  // Goes through the constructor, because a change off the diagonal can alter m_isTint.
  Raw changed = raw();
  changed[std::size_t(i)] = value;
  *this = kv_ColorMatrix(changed);
}

bool kv_ColorMatrix::operator==(const kv_ColorMatrix& other) const {
  return MA() == other.MA() && equalWithoutAlpha(other);
}

bool kv_ColorMatrix::equalWithoutAlpha(const kv_ColorMatrix& other) const {
  // Only the alpha factor is left out; what alpha adds to other channels, and its offset, are in
  // m_rest and still count.
  return MR() == other.MR() && MG() == other.MG() && MB() == other.MB() && m_isTint == other.m_isTint &&
         (m_isTint || m_rest == other.m_rest);
}

// Each layer of an effect in another hue comes here. A tint before scales the other's columns, one after it its rows.
void kv_ColorMatrix::combineWithTint(const kv_ColorMatrix& first, const kv_ColorMatrix& then) {
  const bool isBefore = first.m_isTint;
  const kv_ColorMatrix& tint = isBefore ? first : then;
  const double R = tint.MR(), G = tint.MG(), B = tint.MB(), A = tint.MA();
  // One factor for each place of m_rest: the first is row 0, column 1, so it takes G by column or
  // R by row. The four offsets behind them stay as they are.
  const auto factors = isBefore ? std::array{G, B, A, R, B, A, R, G, A, R, G, B}  //
                                : std::array{R, R, R, G, G, G, B, B, B, A, A, A};
  std::array<double, 16> rest = isBefore ? then.m_rest : first.m_rest;
  for (std::size_t i = 0; i < factors.size(); ++i) rest[i] *= factors[i];
  // What is needed later was copied or is read before it is written, so first or then may be this
  // matrix.
  m_redGreen = first.m_redGreen * then.m_redGreen;
  m_blueAlpha = first.m_blueAlpha * then.m_blueAlpha;
  m_rest = rest;
  m_isTint = rest == std::array<double, 16>{};
}

void kv_ColorMatrix::combineAny(const kv_ColorMatrix& first, const kv_ColorMatrix& then) {
  if (first.m_isTint || then.m_isTint) return combineWithTint(first, then);
  const Raw m = first.raw(), n = then.raw();
  Raw result{};
  // Row of then times column of first: place 6 is row 1, column 2, made of n[4] to n[7] and m[2],
  // m[6], m[10], m[14].
  for (std::size_t i = 0; i < 16; ++i)
    for (std::size_t k = 0; k < 4; ++k) result[i] += n[i / 4 * 4 + k] * m[4 * k + i % 4];
  // Offsets only add up, without then's factors on those of first; combineWithTint() keeps to the
  // same rule.
  for (std::size_t i = 16; i < 20; ++i) result[i] = m[i] + n[i];
  *this = kv_ColorMatrix(result);
}

double kv_ColorMatrix::determinant() const {
  const Raw m = raw();
  double sum = 0;
  for (std::size_t column = 0; column < 4; ++column) sum += (column % 2 ? -1 : 1) * m[column] * minorOf(m, 0, column);
  return sum;
}

double kv_ColorMatrix::Invert() {
  const Raw m = raw();
  const double d = determinant();
  // Without an inverse, as for a grey scale, the matrix stays unchanged and the caller gets 0.
  if (d == 0) return 0;
  Raw inverse{};
  for (std::size_t i = 0; i < 16; ++i) {
    const std::size_t row = i / 4, column = i % 4;
    // The minor is taken with row and column swapped, as an inverse is the transposed cofactors
    // over the determinant.
    inverse[i] = ((row + column) % 2 ? -1 : 1) * minorOf(m, column, row) / d;
  }
  // Negated because combining adds offsets, so those of a matrix and its inverse cancel out.
  for (std::size_t i = 16; i < 20; ++i) inverse[i] = -m[i];
  *this = kv_ColorMatrix(inverse);
  return d;
}

kv_ColorMatrix kv_ColorMatrix::merge(const kv_ColorMatrix& begin, const kv_ColorMatrix& end, double value) {
  // The ends come back exactly, without rounding; 0.25 takes three quarters of begin and one of
  // end.
  if (value == 0) return begin;
  if (value == 1) return end;
  Raw mixed = begin.raw();
  const Raw to = end.raw();
  for (std::size_t i = 0; i < mixed.size(); ++i) mixed[i] = mixed[i] * (1 - value) + to[i] * value;
  return kv_ColorMatrix(mixed);
}

void kv_ColorMatrix::SetFromColorTransform(double mr, double mg, double mb, double ma, double or_, double og, double ob,
                                           double oa) {
  *this = kv_ColorMatrix(advanceColor(mr, mg, mb, ma, or_, og, ob, oa));
}
void kv_ColorMatrix::setAdvanceColor(double rM, double gM, double bM, double aM, int rO, int gO, int bO, int aO) {
  *this = kv_ColorMatrix(advanceColor(rM, gM, bM, aM, rO, gO, bO, aO));
}
void kv_ColorMatrix::setGrayScale(double gray) { *this = kv_ColorMatrix(grayScale(gray)); }
void kv_ColorMatrix::setHue(double value) { *this = kv_ColorMatrix(hue(value)); }
void kv_ColorMatrix::setSaturation(double value) { *this = kv_ColorMatrix(saturation(value)); }
void kv_ColorMatrix::setContrast(double value) { *this = kv_ColorMatrix(contrast(value)); }
void kv_ColorMatrix::setBrightness(double value) { *this = kv_ColorMatrix(brightness(value)); }

void kv_ColorMatrix::concatAdvanceColor(double rM, double gM, double bM, double aM, int rO, int gO, int bO, int aO) {
  concat(kv_ColorMatrix(advanceColor(rM, gM, bM, aM, rO, gO, bO, aO)));
}
void kv_ColorMatrix::concatToColor(std::uint32_t argb) {
  // 0x80FF0000 gives red 1, green and blue 0 and alpha 128 / 255, about 0.5.
  const auto channel = [argb](int shift) { return (argb >> shift & 0xFF) / 255.0; };
  concat(tint(channel(16), channel(8), channel(0), channel(24)));
}
void kv_ColorMatrix::concatGrayScale(double gray) { concat(kv_ColorMatrix(grayScale(gray))); }
void kv_ColorMatrix::concatHue(double value) { concat(kv_ColorMatrix(hue(value))); }
void kv_ColorMatrix::concatSaturation(double value) { concat(kv_ColorMatrix(saturation(value))); }
void kv_ColorMatrix::concatContrast(double value) { concat(kv_ColorMatrix(contrast(value))); }
void kv_ColorMatrix::concatBrightness(double value) { concat(kv_ColorMatrix(brightness(value))); }
void kv_ColorMatrix::concatSepia(double v, double alpha) {
  concat(kv_ColorMatrix(Raw{0.393 * v, 0.769 * v, 0.189 * v, 0,  //
                            0.349 * v, 0.686 * v, 0.168 * v, 0,  //
                            0.272 * v, 0.534 * v, 0.131 * v, 0,  //
                            0, 0, 0, alpha}));
}
void kv_ColorMatrix::concatWhiteToAlpha() {
  concat(kv_ColorMatrix(Raw{1, 0, 0, -1, 0, 1, 0, -1, 0, 0, 1, -1, 0, 0, 0, 1}));
}
void kv_ColorMatrix::concatPolaroid() {
  concat(kv_ColorMatrix(Raw{1.438,  -0.062, -0.062, 0,  //
                            -0.122, 1.378,  -0.122, 0,  //
                            -0.016, -0.016, 1.483,  0,  //
                            0,      0,      0,      1, -0.03, 0.05, -0.02, 0}));
}
void kv_ColorMatrix::InvertColor() { concat(kv_ColorMatrix(advanceColor(-1, -1, -1, 1, 255, 255, 255, 0))); }

std::string kv_ColorMatrix::toString() const {
  std::string text;
  for (double number : raw()) text += (text.empty() ? "" : ",") + kv_NumberText(qd_MathHelper::TrimSmallLimit(number));
  return text;
}

void kv_ColorMatrix::copyFromString(std::string_view text) {
  // An empty text leaves the matrix as it is.
  if (text.empty()) return;
  Raw numbers;
  kv_TextNumbers(text, numbers);
  *this = kv_ColorMatrix(numbers);
}

void kv_ColorMatrix::SerializeBinarys(kv_ByteWriter& out, Precision precision) const {
  // Writes all 20 numbers, tint or not; the reader must be given the same precision.
  for (double number : raw()) precision == Floats ? out.f32(float(number)) : out.f64(number);
}

bool kv_ColorMatrix::DeserializeBinarys(kv_ByteReader& in, Precision precision) {
  Raw numbers;
  for (double& number : numbers) number = precision == Floats ? in.f32() : in.f64();
  // Taken over only after the whole read went well, so failing input leaves the matrix unchanged.
  if (in.ok()) *this = kv_ColorMatrix(numbers);
  return in.ok();
}
