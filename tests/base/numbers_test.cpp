/*
 * Checks conversions between numbers and texts with tables of cases: reals to 32-bit integers,
 * numbers to their shortest text and back, and cell texts that merely begin with a number. The
 * strict reader rejects a text with anything left over, while the two leading readers use what
 * they can.
 */
#include "base/maths/numbers.h"

#include <gtest/gtest.h>

namespace {

// Fractions are cut towards zero, then the value is taken modulo 2^32 and read as signed:
// 4294967301 is 2^32 + 5 and gives 5, 2147483648 is 2^31 and gives INT32_MIN. NaN and infinity
// have no remainder and give 0.
TEST(Numbers, RealsBecomeWholeNumbersByWrapping) {
  const struct {
    double value;
    int expected;
  } cases[] = {{2.9, 2},
               {-2.9, -2},
               {4294967295.0, -1},
               {2147483648.0, INT32_MIN},
               {-2147483649.0, INT32_MAX},
               {4294967301.0, 5},
               {NAN, 0},
               {INFINITY, 0},
               {1e300, 0}};
  for (auto& c : cases) EXPECT_EQ(kv_ToInt(c.value), c.expected) << c.value;
  EXPECT_EQ(kv_ToUint(-1), 0xFFFFFFFFu);
}

// Plain digits are used from 1e-6 up to below 1e21, an exponent outside of that. Negative zero
// loses its sign in the text, and the way back still passes because 0 == -0.0.
TEST(Numbers, TextsAreShortestAndReadBack) {
  const struct {
    double value;
    const char* text;
  } cases[] = {{0, "0"},
               {-0.0, "0"},
               {1, "1"},
               {-12.5, "-12.5"},
               {0.1, "0.1"},
               {1e-6, "0.000001"},
               {1e-7, "1e-7"},
               {1.5e-8, "1.5e-8"},
               {100, "100"},
               {123456789012.25, "123456789012.25"},
               {1e20, "100000000000000000000"},
               {1e21, "1e+21"},
               {1.25e22, "1.25e+22"}};
  for (auto& c : cases) {
    EXPECT_EQ(kv_NumberText(c.value), c.text);
    EXPECT_EQ(kv_TextNumber(c.text), c.value);
  }
  EXPECT_EQ(kv_TextNumber(""), 0);
  EXPECT_EQ(kv_TextNumber(" 7\n"), 7);
  EXPECT_EQ(kv_TextNumber("0x1F"), 31);
  EXPECT_EQ(kv_TextNumber(".5"), 0.5);
  for (auto text : {"12abc", "abc", "1 2", "--1", "nan", "inf", "-"})
    EXPECT_TRUE(std::isnan(kv_TextNumber(text))) << text;
}

// The whole and the real reader differ on purpose: "0x1F" is 31 as a whole number but 0 as a real,
// which stops at the x, and "1e3" is 1 or 1000. Too large whole numbers wrap: 99999999999 - 23 *
// 2^32 = 1215752191.
TEST(Numbers, CellsGiveTheNumberThatTheyBeginWith) {
  const struct {
    const char* text;
    int whole;
    double real;
  } cases[] = {{"12", 12, 12},
               {"12abc", 12, 12},
               {" \t-3", -3, -3},
               {"1.9", 1, 1.9},
               {"010", 10, 10},
               {"0x1F", 31, 0},
               {"-0x1fg", -31, -0.0},
               {"1e3", 1, 1000},
               {"1.5x", 1, 1.5},
               {"4294967295", -1, 4294967295.0},
               {"99999999999", 1215752191, 99999999999.0},
               {"", 0, NAN},
               {"abc", 0, NAN},
               {"inf", 0, NAN},
               {"+-5", 0, NAN},
               {"-Infinity", 0, -INFINITY},
               {"1e999", 1, INFINITY}};
  for (auto& c : cases) {
    EXPECT_EQ(kv_LeadingInt(c.text), c.whole) << c.text;
    const double real = kv_LeadingNumber(c.text);
    // NaN is unequal to itself, so two NaNs need a test of their own.
    EXPECT_TRUE(real == c.real || (std::isnan(real) && std::isnan(c.real))) << c.text << " gives " << real;
  }
}

}  // namespace
