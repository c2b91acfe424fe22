#pragma once

#include "ui/core/control.h"

// One icon of a category. It draws nothing yet.
class kv_Icon : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::ICON;

  void setCategory(std::string_view) {}
  int index = 0;
};
