#pragma once

#include <string>
#include <string_view>
#include <vector>

// Turns the share of time that has passed (0 to 1) into the share of the way.
using kv_Easing = double (*)(double ratio);

// The easing functions by the names that data files use, too. Case counts.
namespace kv_Transitions {

inline constexpr std::string_view LINEAR = "linear", EASE_IN = "easeIn", EASE_OUT = "easeOut",
                                  EASE_IN_OUT = "easeInOut", EASE_OUT_IN = "easeOutIn", EASE_IN_BACK = "easeInBack",
                                  EASE_OUT_BACK = "easeOutBack", EASE_IN_OUT_BACK = "easeInOutBack",
                                  EASE_OUT_IN_BACK = "easeOutInBack", EASE_IN_ELASTIC = "easeInElastic",
                                  EASE_OUT_ELASTIC = "easeOutElastic", EASE_IN_OUT_ELASTIC = "easeInOutElastic",
                                  EASE_OUT_IN_ELASTIC = "easeOutInElastic", EASE_IN_BOUNCE = "easeInBounce",
                                  EASE_OUT_BOUNCE = "easeOutBounce", EASE_IN_OUT_BOUNCE = "easeInOutBounce",
                                  EASE_OUT_IN_BOUNCE = "easeOutInBounce";

kv_Easing getTransition(std::string_view name);  // null for a name that nobody registered
// For names that come out of documents: an unknown one is reported once and moves linearly.
kv_Easing getTransitionOrLinear(std::string_view name);
void register_(std::string_view name, kv_Easing easing);
void MakeTransitionList(std::vector<std::string>& list);  // appends the names above

}  // namespace kv_Transitions

// The easing equations over a time since the start, a first value, a change and a duration. From the end of the
// duration on they give exactly first value plus change.
namespace Lerp {

using Function = double (*)(double t, double b, double c, double d);

double easeLinear(double t, double b, double c, double d);
inline constexpr Function linear = easeLinear, none = easeLinear;

double easeInSine(double t, double b, double c, double d);
double easeOutSine(double t, double b, double c, double d);
double easeInOutSine(double t, double b, double c, double d);
double easeInQuad(double t, double b, double c, double d);
double easeOutQuad(double t, double b, double c, double d);
double easeInOutQuad(double t, double b, double c, double d);
double easeInCubic(double t, double b, double c, double d);
double easeOutCubic(double t, double b, double c, double d);
double easeInOutCubic(double t, double b, double c, double d);
double easeInQuart(double t, double b, double c, double d);
double easeOutQuart(double t, double b, double c, double d);
double easeInOutQuart(double t, double b, double c, double d);
double easeInQuint(double t, double b, double c, double d);
double easeOutQuint(double t, double b, double c, double d);
double easeInOutQuint(double t, double b, double c, double d);
double easeInExpo(double t, double b, double c, double d);
double easeOutExpo(double t, double b, double c, double d);
double easeInOutExpo(double t, double b, double c, double d);
double easeInCircular(double t, double b, double c, double d);
double easeOutCircular(double t, double b, double c, double d);
double easeInOutCircular(double t, double b, double c, double d);
double easeInBack(double t, double b, double c, double d, double s = 1.70158);
double easeOutBack(double t, double b, double c, double d, double s = 1.70158);
double easeInOutBack(double t, double b, double c, double d, double s = 1.70158);
// Amplitude and period; 0 takes the usual one.
double easeInElastic(double t, double b, double c, double d, double a = 0, double p = 0);
double easeOutElastic(double t, double b, double c, double d, double a = 0, double p = 0);
double easeInOutElastic(double t, double b, double c, double d, double a = 0, double p = 0);
double easeInBounce(double t, double b, double c, double d);
double easeOutBounce(double t, double b, double c, double d);
double easeInOutBounce(double t, double b, double c, double d);

}  // namespace Lerp
