#pragma once

#include "ui/core/control.h"

// The plain container: children, and nothing of its own.
class kv_Group : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::GROUP;
};
