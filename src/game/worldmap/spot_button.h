#pragma once

#include "ui/controls/bitmap_button.h"

class UI_WorldmapSpot;
class Worldmap_UI;

// Takes the taps of a spot on the world map, and draws the spot in its place among the others.
class SpotButton final : public kv_BitmapButton {
 public:
  SpotButton(UI_WorldmapSpot& spot, Worldmap_UI& map);

  void fitSpot();    // to its size; without a model it takes no taps
  void placeSpot();  // where the map shows it, always in the same size
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  kv_Weak<UI_WorldmapSpot> m_SpotRef;
  kv_Weak<Worldmap_UI> m_WorldMapRef;
};
