/*
 * Checks the arithmetic of a colour matrix of 20 numbers, its comparison and its text and binary
 * forms. The first 16 numbers are four rows, one for each resulting channel, with a column for
 * each source channel; the last four are offsets. concat puts another matrix behind the present
 * one, so the order of calls decides the result. Computed values are compared within 1e-9.
 */
#include "render/color_matrix.h"

#include <gtest/gtest.h>

#include "base/bytes.h"
#include "base/maths/numbers.h"

namespace {

void expectNumbers(const kv_ColorMatrix& m, const kv_ColorMatrix::Raw& expected) {
  for (int i = 0; i < 20; ++i) EXPECT_NEAR(m[i], expected[std::size_t(i)], 1e-9) << "number " << i;
}

// Mixes the channels and has offsets too, so that a mistake in rows, columns or offsets cannot
// cancel out as it might with a plain tint.
kv_ColorMatrix mixed() {
  kv_ColorMatrix m;
  m.setHue(0.3);
  m.concatAdvanceColor(0.5, 0.6, 0.7, 0.8, 10, 20, 30, -40);
  return m;
}

TEST(ColorMatrix, Presets) {
  kv_ColorMatrix m;
  m.setHue(0);
  expectNumbers(m, kv_ColorMatrix().raw());
  // The set calls replace what the matrix held: no trace of one hue is left in the next, nor in
  // the greys of setSaturation.
  m.setHue(1);
  expectNumbers(m, {-0.402, 1.174, 0.228, 0, 0.598, 0.174, 0.228, 0, 0.598, 1.174, -0.772, 0, 0, 0, 0, 1, 0, 0, 0, 0});
  m.setHue(0.5);
  expectNumbers(m, {0, 0, 1, 0, 0.442, 0.727, -0.169, 0, -0.402, 1.174, 0.228, 0, 0, 0, 0, 1, 0, 0, 0, 0});
  m.setSaturation(-1);
  expectNumbers(m, {0.299, 0.587, 0.114, 0, 0.299, 0.587, 0.114, 0, 0.299, 0.587, 0.114, 0, 0, 0, 0, 1, 0, 0, 0, 0});
  m.setContrast(1);
  // Contrast 1 doubles a channel and takes off 128/255, so a value of 128/255 stays where it is.
  const double offset = -128.0 / 255;
  expectNumbers(m, {2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 1, offset, offset, offset, 0});
  m.Identity();
  // The colour is read as alpha, red, green, blue: 0x80 is 128/255, 0xFF is 1, 0x00 is 0 and 0x33
  // is 51/255 = 0.2.
  m.concatToColor(0x80FF0033);
  EXPECT_TRUE(m.isTint());
  expectNumbers(m, kv_ColorMatrix::tint(1, 0, 0.2, 128 / 255.0).raw());
  m.Identity();
  m.InvertColor();
  expectNumbers(m, {-1, 0, 0, 0, 0, -1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 1, 1, 1, 0});
}

TEST(ColorMatrix, ATintBeforeScalesColumnsAndOneAfterRows) {
  const kv_ColorMatrix full({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20});
  const auto tint = kv_ColorMatrix::tint(2, 3, 5, 7);
  kv_ColorMatrix before = tint, after = full;
  before.concat(full), after.concat(tint);
  for (int i = 0; i < 20; ++i) {
    // Steps of 5 run down the diagonal, where a tint keeps its factors. Number 6 is 7, in row 1
    // and column 2: a tint before it gives 7 * 5 = 35, one after it 7 * 3 = 21. The offsets stay
    // as they are in both cases.
    EXPECT_EQ(before[i], (i + 1) * (i < 16 ? tint[i % 4 * 5] : 1)) << i;
    EXPECT_EQ(after[i], (i + 1) * (i < 16 ? tint[i / 4 * 5] : 1)) << i;
  }
}

TEST(ColorMatrix, ConcatAppliesTheOtherAfterAndOnlyAddsItsOffsets) {
  kv_ColorMatrix m({0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0.5, 0, 0, 0});  // swaps red and green
  // Red becomes twice the old green and green three times the old red, so the swap came first. The
  // red offset is 0.5 + 0.25 = 0.75; the factor 2 is not applied to it.
  m.concat(kv_ColorMatrix({2, 0, 0, 0, 0, 3, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0.25, 0, 0, 0}));
  expectNumbers(m, {0, 2, 0, 0, 3, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0.75, 0, 0, 0});
}

// Screens darken a parent and exempt one child with the inverse.
TEST(ColorMatrix, TheInverseTakesBackWhatWasApplied) {
  kv_ColorMatrix m = mixed(), inverse = mixed();
  const kv_ColorMatrix before = kv_ColorMatrix::tint(0.1, 0.2, 0.3, 0.4);
  // Invert returns the determinant the matrix had before it was inverted.
  EXPECT_NEAR(inverse.Invert(), mixed().determinant(), 1e-12);
  m = before;
  m.concat(mixed());
  m.concat(inverse);
  expectNumbers(m, before.raw());

  // A factor of zero cannot be undone. Invert then returns 0, and the matrix afterwards keeps the
  // colours and drops the alpha.
  m.setAlpha(0);
  EXPECT_EQ(m.Invert(), 0);
  EXPECT_EQ(m, kv_ColorMatrix::tint(1, 1, 1, 0));
}

TEST(ColorMatrix, ComparesNumbers) {
  kv_ColorMatrix m;
  EXPECT_TRUE(m.equalWithoutAlpha(kv_ColorMatrix::tint(1, 1, 1, 0.3)));
  EXPECT_FALSE(m == kv_ColorMatrix::tint(1, 1, 1, 0.3));
  // Only the alpha factor is left out of that comparison; the alpha offset still counts.
  m.setOA(0.1);
  EXPECT_FALSE(m.equalWithoutAlpha({}));
  // Numbers are compared, not their bytes: -0.0 equals 0, and a NaN makes a matrix unequal even to
  // itself.
  m.setOA(-0.0);
  EXPECT_TRUE(m == kv_ColorMatrix());
  m.setOA(NAN);
  EXPECT_FALSE(m == m);
  // At weight 1 the second matrix comes out exactly, without a rounding error. Half way between
  // alpha 1 and alpha 0 is 0.5.
  EXPECT_EQ(kv_ColorMatrix::merge({}, mixed(), 1), mixed());
  EXPECT_DOUBLE_EQ(kv_ColorMatrix::merge({}, kv_ColorMatrix::tint(0, 0, 0, 0), 0.5).MA(), 0.5);
}

TEST(ColorMatrix, TextAndBinaryForms) {
  kv_ColorMatrix m = kv_ColorMatrix::tint(1e-9, 0.123456789, 1, 1);
  // Text keeps eight decimals, but a tiny number such as 1e-9 is written as 1e-8 and does not
  // vanish to 0.
  EXPECT_EQ(m.toString(), "1e-8,0,0,0,0,0.12345679,0,0,0,0,1,0,0,0,0,1,0,0,0,0");
  m.copyFromString("");
  EXPECT_EQ(m.MB(), 1);
  m.copyFromString("0.3,0.3,0.3,0,0.3,0.3,0.3,0,0.3,0.3,0.3,0,0,0,0,0.5,-0.03921569,-0.03921569,-0.03921569,0");
  EXPECT_EQ(m[17], -0.03921569);
  EXPECT_EQ(m.toString().substr(0, 12), "0.3,0.3,0.3,");
  // Blanks around a number do not matter and an empty place reads as 0, whereas "x" and the places
  // missing at the end become NaN.
  m.copyFromString("1, 0 ,,x");
  EXPECT_TRUE(m[0] == 1 && m[1] == 0 && m[2] == 0 && std::isnan(m[3]) && std::isnan(m[19]));

  kv_ByteWriter out;
  mixed().SerializeBinarys(out, kv_ColorMatrix::Floats);
  mixed().SerializeBinarys(out);
  // Twenty numbers take 4 bytes each as floats and 8 each in the default form.
  ASSERT_EQ(out.bytes.size(), 80u + 160);
  kv_ByteReader in(out.bytes);
  EXPECT_TRUE(m.DeserializeBinarys(in, kv_ColorMatrix::Floats));
  // The float form loses precision, so the expected value is narrowed in the same way.
  EXPECT_EQ(m[16], float(mixed()[16]));
  EXPECT_TRUE(m.DeserializeBinarys(in));
  EXPECT_EQ(m, mixed());
  // The input is used up here; a failed read leaves the matrix as it was.
  EXPECT_FALSE(m.DeserializeBinarys(in));
  EXPECT_EQ(m, mixed());
}

}  // namespace
