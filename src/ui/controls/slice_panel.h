#pragma once

#include "ui/core/control.h"

// A frame of nine or three pieces. It draws nothing yet.
class kv_Slice9Panel : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::SLICE9PANEL;

  int templateIndex = 0;
};
