#pragma once

#include <string>

#include "ui/screens/layer_ui.h"

// Where the player writes a letter. So far it shows nothing.
class Postbox_Write_UI : public kv_CoreLayerUI {
 public:
  void SetReceiver(const std::string& /*name*/, bool /*clearsText*/ = false) {}
};
