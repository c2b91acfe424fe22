/*
 * Checks number helpers, a random generator, easing curves and the tables of names for alignments
 * and directions. Chance is taken out of the range tests by replacing the platform's random source
 * with a variable that the test sets. Much of the rest is tables of inputs and expected results.
 * The easing curves exist in two sets, one looked up by name on a scale from 0 to 1 and one called
 * with start, change and duration, and the last curve test ties them together.
 */
#include "base/maths/math_helper.h"

#include <gtest/gtest.h>

#include "base/align_type.h"
#include "base/maths/facing.h"
#include "base/maths/well_random.h"
#include "base/time/transitions.h"
#include "platform/clock.h"

namespace {

double dice = 0;

struct MathHelper : testing::Test {
  MathHelper() {
    platform::setRandom([] { return dice; });
  }
  // The replacement is global and would otherwise stay in force for later tests.
  ~MathHelper() override { platform::setRandom(nullptr); }
};

TEST_F(MathHelper, EndsOfARangeComeHalfAsOften) {
  int counts[3] = {};
  for (int i = 0; i < 400; ++i) {
    // Runs evenly through 0 to 1. The result is rounded, so 0 comes from dice below 0.25, 1 from
    // 0.25 up to 0.75 and 2 from the rest: 100, 200 and 100 of 400.
    dice = i / 400.0;
    ++counts[qd_MathHelper::RandomRangeInt(0, 2)];
  }
  EXPECT_EQ(counts[0], 100);
  EXPECT_EQ(counts[1], 200);
  EXPECT_EQ(counts[2], 100);
  dice = 0.999;
  // The span of 4294967295 doesn't fit into an int. 0.999 of it falls short of the upper end by
  // about 4294967.3, which rounding turns into 4294967.
  EXPECT_EQ(qd_MathHelper::RandomRangeInt(INT32_MIN, INT32_MAX), INT32_MAX - 4294967);
  EXPECT_EQ(qd_MathHelper::RandomSelect(4, 5, 6), 6);
  EXPECT_EQ(qd_MathHelper::RandomSelect(4), 4);
}

TEST_F(MathHelper, RoundingAndAngles) {
  using namespace qd_MathHelper;
  // TrimSmallLimit() rounds to 8 decimals but keeps a tiny value from becoming 0: 3e-10 turns into
  // 1e-8 with its sign. 0.3 / 0.1 comes out just below 3 in doubles, so rounding it down plainly
  // would give 0.2. Halves are rounded up, -2.5 to -2. catmullrom() runs from its second point, 2,
  // to its third, 3.
  const struct {
    double value, expected;
  } cases[] = {
      {TrimSmallLimit(3e-10), 1e-8},
      {TrimSmallLimit(-3e-10), -1e-8},
      {TrimSmallLimit(0), 0},
      {TrimSmallLimit(0.123456789), 0.12345679},
      {TrimDegree(-90), 90},
      {TrimDegree(450), 90},
      {roundDownToNearest(0.3, 0.1), 0.30000000000000004},
      {roundUpToNearest(7, 5), 10},
      {roundToPrecision(2.345, 2), 2.35},
      {roundToPrecision(-2.5), -2},
      {catmullrom(0, 1, 2, 3, 4), 2},
      {catmullrom(1, 1, 2, 3, 4), 3},
      {GetRadianFromAxisX({0, -2, 0}), -PI / 2},
  };
  for (auto& c : cases) EXPECT_DOUBLE_EQ(c.value, c.expected);
  // Just below the negative x axis the angle is close to -pi, not +pi: the sign of y picks the
  // side.
  EXPECT_NEAR(GetRadiusBetween(1, 0, -1, -0.0001), -PI, 0.001);
}

TEST_F(MathHelper, HalvesOfWords) {
  using namespace qd_MathHelper;
  // Each half is cut to its low 16 bits, 0x2345 and 0x789A, so surplus bits don't spill into the
  // other half.
  static_assert(MAKE_DWORD(0x12345, 0x6789A) == 0x2345789A);
  static_assert(HIWORD(0xFFFF0000) == 0xFFFF && LOWORD(0xFFFF0001) == 1);
  // Asks whether the bits of the second value are set in the first: 5 contains 4, but 6 also needs
  // the bit worth 2. 0 needs none.
  static_assert(CHK_DWORD(5, 4) && !CHK_DWORD(5, 6) && CHK_DWORD(5, 0));
  static_assert(HI4BIT(MAKE_BYTE(0x1A, 0xB)) == 0xA && HIBYTE(std::uint32_t(MAKE_WORD(0x1AB, 0))) == 0xAB);
}

TEST_F(MathHelper, WellRandomDependsOnItsStateOnly) {
  kv_WellRandom unseeded, a, b;
  EXPECT_EQ(unseeded.Value(), 0u);
  kv_WellRandom::State state;
  for (std::uint32_t i = 0; i < 16; ++i) state[i] = i + 1;
  a.setState(state), b.setState(state);
  // With the minimum above the maximum the answer is 0. Had this call taken a number from a, the
  // comparison with b below would fail.
  EXPECT_EQ(a.ValueMinMax(5, 3), 0u);  // draws nothing
  std::uint32_t different = 0;
  for (int i = 0; i < 1000; ++i) {
    const auto value = a.Value();
    EXPECT_EQ(value, b.Value());
    // Gathers the bits seen in any value; each of the 32 must have been set at least once.
    different |= value;
  }
  EXPECT_EQ(different, 0xFFFFFFFF);
  for (int i = 0; i < 1000; ++i) {
    // Both ends are included. Value4UDMinMax() takes its bounds in either order, unlike
    // ValueMinMax(), which gives 0 for swapped ones.
    const auto value = a.ValueMinMax(10, 12), other = a.Value4UDMinMax(12, 10);
    EXPECT_TRUE(value >= 10 && value <= 12 && other >= 10 && other <= 12);
  }
  // The call merely has to return: a range counted as maximum + 1 would wrap to 0 in 32 bits.
  a.ValueMax(0xFFFFFFFF);
}

TEST(Transitions, CurvesAtTheirQuarters) {
  // easeIn is the cube, 0.25 giving 0.015625. The combined curves squeeze two others into half the
  // range each: easeInOut at 0.25 is half of easeIn at 0.5, 0.125 / 2 = 0.0625.
  const struct {
    std::string_view name;
    double quarter, half, threeQuarters;
  } curves[] = {
      {"linear", 0.25, 0.5, 0.75},
      {"easeIn", 0.015625, 0.125, 0.421875},
      {"easeOut", 0.578125, 0.875, 0.984375},
      {"easeInOut", 0.0625, 0.5, 0.9375},
      {"easeOutIn", 0.4375, 0.5, 0.5625},
      {"easeInBack", -0.06413656250, -0.0876975, 0.1825903125},
      {"easeOutBack", 0.8174096875, 1.0876975, 1.0641365625},
      {"easeInOutBack", -0.04384875, 0.5, 1.04384875},
      {"easeOutInBack", 0.54384875, 0.5, 0.45615125},
      {"easeInElastic", -0.00552427172801990, -0.015625, 0.0883883476483184},
      {"easeOutElastic", 0.911611652351682, 1.015625, 1.00552427172801990},
      {"easeInOutElastic", -0.0078125, 0.5, 1.0078125},
      {"easeOutInElastic", 0.5078125, 0.5, 0.4921875},
      {"easeInBounce", 0.02734375, 0.234375, 0.52734375},
      {"easeOutBounce", 0.47265625, 0.765625, 0.97265625},
      {"easeInOutBounce", 0.1171875, 0.5, 0.8828125},
      {"easeOutInBounce", 0.3828125, 0.5, 0.6171875},
  };
  std::vector<std::string> names;
  kv_Transitions::MakeTransitionList(names);
  ASSERT_EQ(names.size(), std::size(curves));
  for (std::size_t i = 0; i < names.size(); ++i) {
    auto& curve = curves[i];
    // The list and the table must have the same order, so a new curve needs its row at the
    // matching place.
    EXPECT_EQ(names[i], curve.name);
    const kv_Easing ease = kv_Transitions::getTransition(curve.name);
    EXPECT_NEAR(ease(0), 0, 1e-12) << curve.name;
    EXPECT_NEAR(ease(0.25), curve.quarter, 1e-12) << curve.name;
    EXPECT_NEAR(ease(0.5), curve.half, 1e-12) << curve.name;
    EXPECT_NEAR(ease(0.75), curve.threeQuarters, 1e-12) << curve.name;
    EXPECT_NEAR(ease(1), 1, 1e-12) << curve.name;
  }
  // Names are case-sensitive. An unknown one gives null here, while getTransitionOrLinear() falls
  // back to the straight line.
  EXPECT_EQ(kv_Transitions::getTransition("Linear"), nullptr);
  EXPECT_EQ(kv_Transitions::getTransitionOrLinear("Linear")(0.3), 0.3);
}

// Both sets are the same curves where they share a name; the others are checked by their ends and their middle.
TEST(Transitions, LerpGoesFromItsFirstValueToItsLast) {
  using namespace Lerp;
  const Function all[] = {easeLinear,
                          easeInSine,
                          easeOutSine,
                          easeInOutSine,
                          easeInQuad,
                          easeOutQuad,
                          easeInOutQuad,
                          easeInCubic,
                          easeOutCubic,
                          easeInOutCubic,
                          easeInQuart,
                          easeOutQuart,
                          easeInOutQuart,
                          easeInQuint,
                          easeOutQuint,
                          easeInOutQuint,
                          easeInExpo,
                          easeOutExpo,
                          easeInOutExpo,
                          easeInCircular,
                          easeOutCircular,
                          easeInOutCircular,
                          easeInBounce,
                          easeOutBounce,
                          easeInOutBounce,
                          [](double t, double b, double c, double d) { return easeInBack(t, b, c, d); },
                          [](double t, double b, double c, double d) { return easeOutBack(t, b, c, d); },
                          [](double t, double b, double c, double d) { return easeInOutBack(t, b, c, d); },
                          [](double t, double b, double c, double d) { return easeInElastic(t, b, c, d); },
                          [](double t, double b, double c, double d) { return easeOutElastic(t, b, c, d); },
                          [](double t, double b, double c, double d) { return easeInOutElastic(t, b, c, d); }};
  for (std::size_t i = 0; i < std::size(all); ++i) {
    // The arguments are time, start, change and duration, so the curve goes from 10 to 10 + 5 = 15
    // within 2.
    EXPECT_NEAR(all[i](0, 10, 5, 2), 10, 0.01) << i;
    EXPECT_NEAR(all[i](1.9999999, 10, 5, 2), 15, 0.01) << i;
    // At the end the value must be exact, without a remainder of the curve.
    EXPECT_EQ(all[i](2, 10, 5, 2), 15) << i;
    // A duration of 0 gives the final value at once instead of a division by zero.
    EXPECT_EQ(all[i](0, 10, 5, 0), 15) << i;
  }
  for (auto inOut : {easeInOutSine, easeInOutQuad, easeInOutCubic, easeInOutQuart, easeInOutQuint, easeInOutExpo,
                     easeInOutCircular, easeInOutBounce})
    EXPECT_NEAR(inOut(1, 10, 5, 2), 12.5, 1e-9);
  const auto same = [](std::string_view name, double value) {
    EXPECT_NEAR(kv_Transitions::getTransition(name)(0.3), value, 1e-12) << name;
  };
  // 0.6 of a duration of 2 is the same point as 0.3 on the scale of the named curves.
  same("easeOut", easeOutCubic(0.6, 0, 1, 2));
  same("easeInBack", easeInBack(0.6, 0, 1, 2));
  same("easeOutBack", easeOutBack(0.6, 0, 1, 2));
  same("easeInElastic", easeInElastic(0.6, 0, 1, 2));
  same("easeOutElastic", easeOutElastic(0.6, 0, 1, 2));
  same("easeInOutBounce", easeInOutBounce(0.6, 0, 1, 2));
}

TEST(Names, OfAlignmentsIgnoreCaseAndThoseOfDirectionsDoNot) {
  EXPECT_EQ(kv_EAlignType::toUint("Left_TOP"), 65);
  EXPECT_EQ(kv_EAlignType::toUint("none"), 0);
  // Unknown names give -1, because 0 is the valid value of "none".
  EXPECT_EQ(kv_EAlignType::toUint(""), -1);
  EXPECT_EQ(kv_EAlignType::toString(33), "center_top");
  EXPECT_EQ(kv_EAlignType::toString(3), "");

  EXPECT_EQ(kv_eDIR::toUint("RU"), 4u);
  EXPECT_EQ(kv_eDIR::toUint("ALL"), 3u);
  // NONE has the same value as an unknown name, so a caller can't tell the two apart.
  EXPECT_EQ(kv_eDIR::toUint("NONE"), 0xFFFFFFFFu);
  EXPECT_EQ(kv_eDIR::toUint("leftdown"), 0xFFFFFFFFu);
  EXPECT_EQ(kv_eDIR::toString(1), "LEFTDOWN");
  EXPECT_EQ(kv_eDIR::toString(5), "");
  // Diagonals are scaled to length 1 too. ALL is no direction and has no vector, so callers must
  // expect null.
  EXPECT_NEAR(kv_eDIR::UINT_VECTORS(kv_eDIR::RIGHTDOWN)->length(), 1, 1e-12);
  EXPECT_EQ(kv_eDIR::UINT_VECTORS(kv_eDIR::ALL), nullptr);
}

}  // namespace
