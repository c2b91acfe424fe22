/*
 * Rounds, measures angles, draws random numbers and interpolates. The functions keep no state of
 * their own: chance comes from platform::random() or from a generator that the caller passes in.
 */
#include "base/maths/math_helper.h"

#include "base/maths/well_random.h"
#include "platform/clock.h"

namespace qd_MathHelper {

double TrimSmallLimit(double x) {
  const double trimmed = kv_Round(x * 1e8) / 1e8;
  // 3e-9 was rounded to 0 above and is lifted to 1e-8 here.
  if (x > 0) return std::max(trimmed, ZERO);
  return x < 0 ? std::min(trimmed, -ZERO) : trimmed;
}

void SmallestToZero(kv_Vector3D& v) {
  for (double* part : {&v.x, &v.y, &v.z}) *part = TrimZero(*part);
}

double GetRadiusBetween(double x0, double y0, double x1, double y1) {
  const double delta = std::atan2(y1, x1) - std::atan2(y0, x0);
  if (std::abs(delta) <= PI) return delta;
  // From 170° to -170° the difference is -340°; one turn more gives the short way, 20°.
  return delta < 0 ? delta + 2 * PI : delta - 2 * PI;
}

double GetRadianFromAxisX(const kv_Vector3D& v) {
  const double angle = std::acos(v.x / v.length());
  return v.y < 0 ? -angle : angle;
}

kv_Vector3D GetVector2DFromAxisX(double radians) { return {std::cos(radians), std::sin(radians), 0}; }

int RandomRangeInt(int min, int max) {
  // Subtracted as doubles, because the span between two ints can exceed an int.
  return kv_ToInt(kv_Round(platform::random() * (double(max) - double(min))) + min);
}

double RandomRangeNumber(double min, double max) { return platform::random() * (max - min) + min; }

bool RandomBoolean() { return platform::random() >= 0.5; }

int Percent() { return RandomRangeInt(0, 100); }

kv_Vector3D Random_FromRadius(double radius) {
  const double x = platform::random() - 0.5;
  const kv_Vector3D direction{x, platform::random() - 0.5, 0};
  const double length = direction.length();
  // Direction and distance are drawn separately, so the points crowd towards the centre. A zero
  // direction has no length to divide by.
  return length == 0 ? direction : direction * (platform::random() * radius / length);
}

double WellRandomRange(kv_WellRandom& generator, double min, double max) {
  return kv_Round(generator.Value() / double(kv_WellRandom::WELL_RANGE_MAX) * (max - min)) + min;
}

double catmullrom(double f, double p0, double p1, double p2, double p3) {
  // At f = 0 this is p1 and at f = 1 it is p2; p0 and p3 only bend the way between.
  return 0.5 *
         (2 * p1 + (p2 - p0) * f + (2 * p0 - 5 * p1 + 4 * p2 - p3) * f * f + (3 * p1 - p0 - 3 * p2 + p3) * f * f * f);
}

double roundToPrecision(double x, int digits) {
  const double scale = std::pow(10, digits);
  return kv_Round(x * scale) / scale;
}

// The quotient is rounded first, or 0.3 in steps of 0.1 would come out as 0.2.
double roundDownToNearest(double x, double step) {
  return step == 0 ? x : std::floor(roundToPrecision(x / step, 10)) * step;
}

double roundUpToNearest(double x, double step) {
  // (0.1 + 0.2) / 0.1 comes out just above 3; unrounded, it would go up to 4 steps.
  return step == 0 ? x : std::ceil(roundToPrecision(x / step, 10)) * step;
}

}  // namespace qd_MathHelper
