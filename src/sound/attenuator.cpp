/*
 * Turns a distance rate into a gain by one of three stateless curves. Each result passes through
 * share, so no rate or coefficient takes the gain out of its range. The factory picks a curve by
 * its type and returns a reference to a constant, which the caller does not own.
 */
#include "sound/attenuator.h"

#include <algorithm>
#include <cmath>

namespace {

double share(double value) { return value > 0 ? std::min(value, 1.0) : 0; }  // 0 for not-a-number

class kv_Attenuator_Linear final : public kv_IAttenuator {
  std::uint32_t GetType() const override { return kv_eAttenuatorType::TYPE_LINEAR; }
  double ConvertValue(double rate, double) const override { return share(rate); }
};

class kv_Attenuator_Log final : public kv_IAttenuator {
  static constexpr double f = -0.76, g = 0.85;
  static constexpr double STEEPEST = 1.1;  // from g / -f on there is no logarithm

  std::uint32_t GetType() const override { return kv_eAttenuatorType::TYPE_LOG; }
  double ConvertValue(double rate, double coefficient) const override {
    // STEEPEST keeps bend near -0.984 at the lowest, as log1p needs more than -1. With coefficient
    // 1, bend is about -0.894, and a rate of 0.5 gives about 0.26. A bend of 0 would divide 0 by
    // 0, so it becomes the straight line.
    const double bend = f * std::min(coefficient, STEEPEST) / g;
    return bend == 0 ? share(rate) : share(std::log1p(bend * share(rate)) / std::log1p(bend));
  }
};

class kv_Attenuator_CubicFunc final : public kv_IAttenuator {
  static constexpr double m = 3.2;

  std::uint32_t GetType() const override { return kv_eAttenuatorType::TYPE_CUBIC; }
  double ConvertValue(double rate, double coefficient) const override {
    // With coefficient 1, a rate of 0.5 gives about 0.11.
    return share(std::pow(share(rate), m * coefficient));
  }
};

constexpr kv_Attenuator_Linear LINEAR;
constexpr kv_Attenuator_Log LOG;
constexpr kv_Attenuator_CubicFunc CUBIC;

}  // namespace

const char* kv_eAttenuatorType::toString(std::uint32_t type) {
  // In the order of the enum, whose values are the indices.
  constexpr const char* NAMES[MAX] = {"TYPE_LINEAR", "TYPE_LOG", "TYPE_CUBIC"};
  return type < MAX ? NAMES[type] : "";
}

const kv_IAttenuator& kv_AttenuatorFactory::Create(std::uint32_t type) {
  if (type == kv_eAttenuatorType::TYPE_LINEAR) return LINEAR;
  if (type == kv_eAttenuatorType::TYPE_CUBIC) return CUBIC;
  return LOG;
}
