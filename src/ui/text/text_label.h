#pragma once

#include "ui/core/control.h"

// A text. It shows nothing yet.
class kv_TextLabel : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::LABEL;

  void setText(std::string_view) {}
  void setTextTID(int) {}
};
