#pragma once

#include "ui/screens/layer_ui.h"

class UI_WorldmapSpot;

// Tells about a fishing place, before the start and as the pause. So far it is empty.
class FishingConfirm_UI : public kv_CoreLayerUI {
 public:
  void SetFishingPauseInfo() {}
  void SetFishingInfo(int /*placeCid*/, std::uint32_t /*gameEventId*/, UI_WorldmapSpot* /*spot*/,
                      const kv_Call<>& /*start*/) {}
};
