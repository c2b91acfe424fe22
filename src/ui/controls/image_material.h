#pragma once

#include "ui/core/control.h"

// One cell of the interface's material. It draws nothing yet.
class kv_ImageMaterial : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::IMAGE;

  void setMaterial(int) {}
  void SetUVOffsetRate(double /*u0*/, double /*v0*/, double /*u1*/, double /*v1*/) {}
};
