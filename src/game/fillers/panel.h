#pragma once

#include "ui/core/control.h"

namespace qd_UIDataSettingHelper {

// Shows it and lets it take input, or neither. Nothing for none.
inline void SetEnableUI(kv_CoreControl* control, bool enable) {
  if (!control) return;
  control->setVisible(enable);
  control->SetInputEnable(enable);
}

}  // namespace qd_UIDataSettingHelper
