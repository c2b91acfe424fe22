#pragma once

#include "ui/screens/layer_ui.h"

// Tells about a fishing place, before the start and as the pause. So far it is empty.
class FishingConfirm_UI : public kv_CoreLayerUI {
 public:
  void SetFishingPauseInfo() {}
};
