#pragma once

#include <cstdint>

// The curves by which a sound gets lower with its distance.

struct kv_eAttenuatorType {
  enum : std::uint32_t { TYPE_LINEAR, TYPE_LOG, TYPE_CUBIC, MAX };
  static const char* toString(std::uint32_t type);  // "" for any other
};

class kv_IAttenuator {
 public:
  virtual std::uint32_t GetType() const = 0;
  // The gain, always from 0 to 1, for a rate that is 1 at the near edge of the band and 0 at the far one. A larger
  // coefficient bends the curve further down.
  virtual double ConvertValue(double rate, double coefficient) const = 0;

 protected:
  ~kv_IAttenuator() = default;
};

namespace kv_AttenuatorFactory {

// The logarithmic one for an unknown type. Curves have no state, so all share them.
const kv_IAttenuator& Create(std::uint32_t type);

}  // namespace kv_AttenuatorFactory
