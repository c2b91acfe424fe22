#pragma once

#include "ui/screens/layer_ui.h"

class UI_WorldmapSpot;

// What a spot of the world map offers. So far it is empty.
class WorldMap_Mission_UI_2 : public kv_CoreLayerUI {
 public:
  using Picked = kv_Call<std::uint32_t, std::uint32_t, bool>;  // its id, that of its game event or 0, skips animation

  void ActiveLinkedMission(UI_WorldmapSpot& /*spot*/, const Picked& /*mission*/, const kv_Call<>& /*cancel*/,
                           const Picked& /*fishing*/) {}
  void SetTitlePos(int /*x*/, int /*y*/) {}
  kv_CoreControl* GetTitleComponent() const { return nullptr; }
};
