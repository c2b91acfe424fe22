#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <numbers>

#include "base/maths/geometry.h"
#include "base/maths/numbers.h"

class kv_WellRandom;

namespace qd_MathHelper {

inline constexpr double ZERO = 1e-8;
inline constexpr double SCALAR_TOLERANCE = 0.00001;
inline constexpr double PI = std::numbers::pi;
inline constexpr double RADTODEG = 57.29577951308232;
inline constexpr double DEGTORAD = 0.017453292519943295;

inline bool CloseToZero(double x) { return std::abs(x) <= SCALAR_TOLERANCE; }
inline bool IsZero(double x) { return std::abs(x) <= ZERO; }
inline double TrimZero(double x) { return IsZero(x) ? 0 : x; }
inline bool IsSameNumber(double a, double b) { return b - ZERO <= a && a <= b + ZERO; }
double TrimSmallLimit(double x);  // eight decimals, but what is not 0 stays so
void SmallestToZero(kv_Vector3D& v);

inline double ConvRad2Deg(double radians) { return radians * RADTODEG; }
inline double ConvDeg2Rad(double degrees) { return degrees * DEGTORAD; }
// Within one turn and never negative. A negative angle is mirrored, not turned on: -90 gives 90.
inline double TrimRadian(double radians) { return std::abs(std::fmod(radians, 2 * PI)); }
inline double TrimDegree(double degrees) { return std::abs(std::fmod(degrees, 360)); }
double GetRadiusBetween(double x0, double y0, double x1, double y1);  // from the first direction to the second, -π to π
double GetRadianFromAxisX(const kv_Vector3D& v);                      // -π to π
kv_Vector3D GetVector2DFromAxisX(double radians);

// The game's odds: both ends can come, each half as often as a value between them.
int RandomRangeInt(int min, int max);
double RandomRangeNumber(double min, double max);
bool RandomBoolean();
int Percent();  // 0 to 100
kv_Vector3D Random_FromRadius(double radius);
double WellRandomRange(kv_WellRandom& generator, double min, double max);

template <class T, std::convertible_to<T>... More>
T RandomSelect(T first, More... more) {
  const T all[] = {first, T(more)...};
  return all[RandomRangeInt(0, int(sizeof...(more)))];
}
template <class T, std::convertible_to<T>... More>
T MaxSelect(T a, More... more) {
  return std::max({a, T(more)...});
}
template <class T, std::convertible_to<T>... More>
T MinSelect(T a, More... more) {
  return std::min({a, T(more)...});
}

// Halves of bytes, words and double words. What doesn't fit is dropped.
constexpr int HI4BIT(std::uint32_t byte) { return int(byte >> 4 & 0xF); }
constexpr int LO4BIT(std::uint32_t byte) { return int(byte & 0xF); }
constexpr std::uint32_t HIBYTE(std::uint32_t word) { return word >> 8 & 0xFF; }
constexpr int LOBYTE(std::uint32_t word) { return int(word & 0xFF); }
constexpr std::uint32_t HIWORD(std::uint32_t dword) { return dword >> 16; }
constexpr std::uint32_t LOWORD(std::uint32_t dword) { return dword & 0xFFFF; }
constexpr int MAKE_BYTE(std::uint32_t upper, std::uint32_t lower) { return int((upper << 4 & 0xF0) | (lower & 0xF)); }
constexpr int MAKE_WORD(std::uint32_t upper, std::uint32_t lower) {
  return int((upper << 8 & 0xFF00) | (lower & 0xFF));
}
constexpr std::uint32_t MAKE_DWORD(std::uint32_t upper, std::uint32_t lower) { return upper << 16 | (lower & 0xFFFF); }
constexpr bool CHK_DWORD(std::uint32_t dword, std::uint32_t options) { return (dword & options) == options; }

inline double lerp(double start, double end, double f) { return f == 0 ? start : start + f * (end - start); }
double catmullrom(double f, double p0, double p1, double p2, double p3);  // from p1 to p2

double roundToPrecision(double x, int digits = 0);
double roundDownToNearest(double x, double step = 1);
double roundUpToNearest(double x, double step = 1);

}  // namespace qd_MathHelper
