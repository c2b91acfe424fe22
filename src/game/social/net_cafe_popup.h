#pragma once

#include "ui/screens/layer_ui.h"

// Shows how long the net-cafe bonus has run, and its points. So far it is empty.
class NetCafePopup : public kv_CoreLayerUI {
 public:
  void SetInfo(const std::string& /*startTime*/) {}
};
