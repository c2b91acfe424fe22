#pragma once

#include <utility>

#include "ui/ui_mgr.h"

// For the buttons of a screen that answers and closes: it takes taps until it has faded out, and would answer twice.
//   onClick("btn_confirm", kv_UnlessLeaving(*this, [this] { confirm(); }));
template <class Function>
auto kv_UnlessLeaving(kv_CoreLayerUI& screen, Function act) {
  return [&screen, act = std::move(act)] {
    if (!kv_UIMgr::INST->isLeaving(screen.GetID())) act();
  };
}
