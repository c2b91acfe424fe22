#pragma once

#include "ui/screens/layer_ui.h"

// Stands for the menu among the screens with an id, so that a guide can point at its buttons. It draws nothing.
class NaviDummy_UI final : public kv_CoreLayerUI {
 public:
  NaviDummy_UI() { belongToPlace(); }

  // The "btn_navi" of the button with that key name; null for any other name, and while the button has no screen.
  kv_CoreControl* InformationUISearcher(std::string_view param) const override;
};
