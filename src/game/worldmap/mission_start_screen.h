#pragma once

#include "ui/screens/layer_ui.h"

class UI_WorldmapSpot;

// Presents a mission before the player sets out. So far it is empty.
class WorldMap_MissionStart_UI : public kv_CoreLayerUI {
 public:
  void SetMissionInfo(int /*missionCid*/, std::uint32_t /*gameEventId*/, UI_WorldmapSpot* /*spot*/,
                      const kv_Call<int>& /*start*/) {}
};
