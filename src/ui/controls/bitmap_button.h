#pragma once

#include "ui/core/control.h"

// A button whose children are its four looks. It has none yet.
class kv_BitmapButton : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::BUTTON;
};
