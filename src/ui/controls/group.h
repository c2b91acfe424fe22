#pragma once

#include "engine/second_tap.h"
#include "ui/core/control.h"

// The plain container: children, and nothing of its own.
class kv_Group : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::GROUP;

  void SetEnable(bool bEnable) override {
    if (bEnable != IsEnable()) kv_SecondTap::noteDeed();  // a part of a window comes or goes
    kv_CoreControl::SetEnable(bEnable);
  }
};
