/*
 * Shapes the course of a movement over time, in two forms. Functions of a ratio from 0 to 1 are
 * found by name in a registry, which is filled from a constant table on first use and can be
 * extended or overridden later. The functions in Lerp are called directly with a time, a first
 * value, a change and a duration, and keep no state between calls. The bounce curve is the one
 * piece of arithmetic that both forms share.
 */
#include "base/time/transitions.h"

#include <cmath>
#include <map>
#include <numbers>
#include <set>

#include "platform/trace.h"

namespace {

using std::numbers::pi;

double linear(double r) { return r; }
double easeIn(double r) { return r * r * r; }
double easeOut(double r) { return easeIn(r - 1) + 1; }

constexpr double OVERSHOOT = 1.70158;
// The curve goes backwards first: the bracket is negative until r reaches 1.70158 / 2.70158, about
// 0.63, and the lowest point is about -0.1 near r = 0.42. Whoever uses the result must accept
// values outside 0 to 1.
double easeInBack(double r) { return r * r * ((OVERSHOOT + 1) * r - OVERSHOOT); }
double easeOutBack(double r) {
  const double q = r - 1;
  return q * q * ((OVERSHOOT + 1) * q + OVERSHOOT) + 1;
}

constexpr double PERIOD = 0.3;
double easeInElastic(double r) {
  // The sine is not zero at the start, so the formula alone would give about -0.0005 for r = 0.
  if (r == 0 || r == 1) return r;
  const double q = r - 1;
  return -std::exp2(10 * q) * std::sin((q - PERIOD / 4) * 2 * pi / PERIOD);
}
double easeOutElastic(double r) {
  // Here the end needs it: the formula alone would give about 1.0005 for r = 1.
  if (r == 0 || r == 1) return r;
  return std::exp2(-10 * r) * std::sin((r - PERIOD / 4) * 2 * pi / PERIOD) + 1;
}

// Four parabolas of equal steepness. k is e squared, so the first reaches 1 exactly at r = 1 / e.
// The others have their lowest point at middle / e, and low is chosen so that neighbours meet at
// 1: at r = 2 / e one gives 0.5 * 0.5 + 0.75 and the next 0.25 * 0.25 + 0.9375.
double easeOutBounce(double r) {
  constexpr double k = 7.5625, e = 2.75;
  const auto arc = [r](double middle, double low) { return k * (r - middle / e) * (r - middle / e) + low; };
  if (r < 1 / e) return k * r * r;
  if (r < 2 / e) return arc(1.5, 0.75);
  if (r < 2.5 / e) return arc(2.25, 0.9375);
  return arc(2.625, 0.984375);
}
double easeInBounce(double r) { return 1 - easeOutBounce(1 - r); }

// Each half plays a whole easing in half the time over half the way. With easeIn and easeOut, r =
// 0.25 gives 0.5 * 0.125 = 0.0625, and r = 0.75 gives 0.5 * 0.875 + 0.5 = 0.9375. The two are
// template arguments, so each combination is a plain function that fits kv_Easing.
template <double (*First)(double), double (*Second)(double)>
double combined(double r) {
  return r < 0.5 ? 0.5 * First(2 * r) : 0.5 * Second(2 * (r - 0.5)) + 0.5;
}

namespace names = kv_Transitions;

constexpr struct {
  std::string_view name;
  kv_Easing easing;
} builtIn[] = {
    {names::LINEAR, linear},
    {names::EASE_IN, easeIn},
    {names::EASE_OUT, easeOut},
    {names::EASE_IN_OUT, combined<easeIn, easeOut>},
    {names::EASE_OUT_IN, combined<easeOut, easeIn>},
    {names::EASE_IN_BACK, easeInBack},
    {names::EASE_OUT_BACK, easeOutBack},
    {names::EASE_IN_OUT_BACK, combined<easeInBack, easeOutBack>},
    {names::EASE_OUT_IN_BACK, combined<easeOutBack, easeInBack>},
    {names::EASE_IN_ELASTIC, easeInElastic},
    {names::EASE_OUT_ELASTIC, easeOutElastic},
    {names::EASE_IN_OUT_ELASTIC, combined<easeInElastic, easeOutElastic>},
    {names::EASE_OUT_IN_ELASTIC, combined<easeOutElastic, easeInElastic>},
    {names::EASE_IN_BOUNCE, easeInBounce},
    {names::EASE_OUT_BOUNCE, easeOutBounce},
    {names::EASE_IN_OUT_BOUNCE, combined<easeInBounce, easeOutBounce>},
    {names::EASE_OUT_IN_BOUNCE, combined<easeOutBounce, easeInBounce>},
};

using Registry = std::map<std::string, kv_Easing, std::less<>>;

Registry& registry() {
  // The map is never freed, so a lookup while static objects are being destroyed still finds it.
  static Registry& all = *new Registry([] {
    Registry filled;
    for (auto& entry : builtIn) filled.emplace(entry.name, entry.easing);
    return filled;
  }());
  return all;
}

}  // namespace

kv_Easing kv_Transitions::getTransition(std::string_view name) {
  const auto found = registry().find(name);
  return found == registry().end() ? nullptr : found->second;
}

// A name registered with a null function counts as unknown too.
kv_Easing kv_Transitions::getTransitionOrLinear(std::string_view name) {
  if (const kv_Easing easing = getTransition(name)) return easing;
  static auto& reported = *new std::set<std::string, std::less<>>;
  if (reported.emplace(name).second)
    platform::trace("Unknown transition \"" + std::string(name) + "\", linear instead");
  return linear;
}

// A name that exists already, built-in ones included, gets the new function. Whoever fetched the
// old pointer keeps using it.
void kv_Transitions::register_(std::string_view name, kv_Easing easing) {
  registry().insert_or_assign(std::string(name), easing);
}

// Reads the constant table, so names added through register_ do not appear.
void kv_Transitions::MakeTransitionList(std::vector<std::string>& list) {
  for (auto& entry : builtIn) list.emplace_back(entry.name);
}

namespace Lerp {

namespace {

// The in-out forms run over two halves: v is 0 to 2.
double halves(double t, double d) { return t / (d / 2); }

// An amplitude below the change is not enough to reach the end: then it is the change itself.
struct Wave {
  // s shifts the wave so that at(0) is -change / a, which makes the elastic curves meet their end
  // points. With change 100 and amplitude 200, asin(0.5) is pi / 6 and s is p / 12. Where a is the
  // change itself, sign included, a quarter of a period does the same.
  double a, p, s;
  Wave(double amplitude, double period, double change) : a(amplitude), p(period), s(0) {
    if (a == 0 || a < std::abs(change)) a = change, s = p / 4;
    else s = p / (2 * pi) * std::asin(change / a);
  }
  double at(double time) const { return std::sin((time - s) * 2 * pi / p); }
};

}  // namespace

// The test for t >= d, which recurs in this namespace, also covers a duration of 0: the result is
// then b + c and no quotient by zero gets into it.
double easeLinear(double t, double b, double c, double d) { return t >= d ? b + c : c * t / d + b; }

double easeInSine(double t, double b, double c, double d) {
  return t >= d ? b + c : -c * std::cos(t / d * (pi / 2)) + c + b;
}
double easeOutSine(double t, double b, double c, double d) {
  return t >= d ? b + c : c * std::sin(t / d * (pi / 2)) + b;
}
double easeInOutSine(double t, double b, double c, double d) {
  return t >= d ? b + c : -c / 2 * (std::cos(pi * t / d) - 1) + b;
}

double easeInQuad(double t, double b, double c, double d) { return t >= d ? b + c : c * std::pow(t / d, 2) + b; }
double easeOutQuad(double t, double b, double c, double d) {
  const double u = t / d;
  return t >= d ? b + c : -c * u * (u - 2) + b;
}
// Both branches give c / 2 + b at v = 1. With b = 0, c = 100, d = 2 and t = 1.5, v is 1.5 and the
// second gives -50 * (0.5 * -1.5 - 1) = 87.5.
double easeInOutQuad(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  const double v = halves(t, d);
  return v < 1 ? c / 2 * v * v + b : -c / 2 * ((v - 1) * (v - 3) - 1) + b;
}

double easeInCubic(double t, double b, double c, double d) { return t >= d ? b + c : c * std::pow(t / d, 3) + b; }
double easeOutCubic(double t, double b, double c, double d) {
  return t >= d ? b + c : c * (std::pow(t / d - 1, 3) + 1) + b;
}
double easeInOutCubic(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  const double v = halves(t, d);
  return v < 1 ? c / 2 * std::pow(v, 3) + b : c / 2 * (std::pow(v - 2, 3) + 2) + b;
}

double easeInQuart(double t, double b, double c, double d) { return t >= d ? b + c : c * std::pow(t / d, 4) + b; }
double easeOutQuart(double t, double b, double c, double d) {
  return t >= d ? b + c : -c * (std::pow(t / d - 1, 4) - 1) + b;
}
double easeInOutQuart(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  const double v = halves(t, d);
  // v - 2 is negative here and an even power loses the sign, so this half is negated where the
  // cubic and quintic ones are not.
  return v < 1 ? c / 2 * std::pow(v, 4) + b : -c / 2 * (std::pow(v - 2, 4) - 2) + b;
}

double easeInQuint(double t, double b, double c, double d) { return t >= d ? b + c : c * std::pow(t / d, 5) + b; }
double easeOutQuint(double t, double b, double c, double d) {
  return t >= d ? b + c : c * (std::pow(t / d - 1, 5) + 1) + b;
}
double easeInOutQuint(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  const double v = halves(t, d);
  return v < 1 ? c / 2 * std::pow(v, 5) + b : c / 2 * (std::pow(v - 2, 5) + 2) + b;
}

double easeInExpo(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  // The power is 1/1024 at the start, not 0, so without this case the first value would be off by
  // c / 1024.
  return t == 0 ? b : c * std::exp2(10 * (t / d - 1)) + b;
}
double easeOutExpo(double t, double b, double c, double d) {
  return t >= d ? b + c : c * (1 - std::exp2(-10 * t / d)) + b;
}
double easeInOutExpo(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  if (t == 0) return b;
  const double v = halves(t, d);
  return v < 1 ? c / 2 * std::exp2(10 * (v - 1)) + b : c / 2 * (2 - std::exp2(-10 * (v - 1))) + b;
}

// Past the end the root would get a negative number and give NaN; the test for t >= d prevents
// that.
double easeInCircular(double t, double b, double c, double d) {
  return t >= d ? b + c : -c * (std::sqrt(1 - std::pow(t / d, 2)) - 1) + b;
}
double easeOutCircular(double t, double b, double c, double d) {
  return t >= d ? b + c : c * std::sqrt(1 - std::pow(t / d - 1, 2)) + b;
}
double easeInOutCircular(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  const double v = halves(t, d);
  return v < 1 ? -c / 2 * (std::sqrt(1 - v * v) - 1) + b : c / 2 * (std::sqrt(1 - std::pow(v - 2, 2)) + 1) + b;
}

double easeInBack(double t, double b, double c, double d, double s) {
  const double u = t / d;
  return t >= d ? b + c : c * u * u * ((s + 1) * u - s) + b;
}
double easeOutBack(double t, double b, double c, double d, double s) {
  const double q = t / d - 1;
  return t >= d ? b + c : c * (q * q * ((s + 1) * q + s) + 1) + b;
}
double easeInOutBack(double t, double b, double c, double d, double s) {
  if (t >= d) return b + c;
  // Scaling each half by c / 2 would halve the overshoot as well. The larger s makes up for it:
  // the default becomes about 2.595, which dips by 0.2 of a half, so again by about a tenth of c.
  s *= 1.525;
  const double v = halves(t, d), w = v - 2;
  return v < 1 ? c / 2 * (v * v * ((s + 1) * v - s)) + b : c / 2 * (w * w * ((s + 1) * w + s) + 2) + b;
}

double easeInElastic(double t, double b, double c, double d, double a, double p) {
  if (t >= d) return b + c;
  if (t == 0) return b;
  const Wave wave(a, p == 0 ? d * 0.3 : p, c);
  // The wave's time runs from -d up to 0 while its strength grows to 1. At the end wave.a * at(0)
  // is -c, which the minus sign below turns into c.
  const double q = t / d - 1;
  return -(wave.a * std::exp2(10 * q) * wave.at(q * d)) + b;
}
double easeOutElastic(double t, double b, double c, double d, double a, double p) {
  if (t >= d) return b + c;
  if (t == 0) return b;
  const Wave wave(a, p == 0 ? d * 0.3 : p, c);
  return wave.a * std::exp2(-10 * t / d) * wave.at(t) + c + b;
}
double easeInOutElastic(double t, double b, double c, double d, double a, double p) {
  if (t >= d) return b + c;
  if (t == 0) return b;
  const Wave wave(a, p == 0 ? d * (0.3 * 1.5) : p, c);
  // w runs from -1 to 1, and at w = 0 both forms give c / 2 + b.
  const double w = halves(t, d) - 1;
  if (w < 0) return -0.5 * (wave.a * std::exp2(10 * w) * wave.at(w * d)) + b;
  return wave.a * std::exp2(-10 * w) * wave.at(w * d) * 0.5 + c + b;
}

// The leading :: reaches the function of a ratio; the bare name would find the one with four
// parameters.
double easeOutBounce(double t, double b, double c, double d) { return t >= d ? b + c : c * ::easeOutBounce(t / d) + b; }
// The other curve played backwards: at t = 0 the inner call returns exactly c, which leaves b.
double easeInBounce(double t, double b, double c, double d) {
  return t >= d ? b + c : c - easeOutBounce(d - t, 0, c, d) + b;
}
// Both halves are computed from 0 and then halved, so b is added just once.
double easeInOutBounce(double t, double b, double c, double d) {
  if (t >= d) return b + c;
  if (t < d / 2) return easeInBounce(2 * t, 0, c, d) * 0.5 + b;
  return easeOutBounce(2 * t - d, 0, c, d) * 0.5 + c * 0.5 + b;
}

}  // namespace Lerp
