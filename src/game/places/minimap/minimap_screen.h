#pragma once

#include "game/places/minimap/map_view.h"
#include "ui/controls/image_material.h"

// The metropolis's small map in a corner: it scrolls with the player, and an arrow points to the guide target.
class MiniMap_UI final : public MapView_UI {
 public:
  MiniMap_UI();
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  void InitializedCall() override;
  void onPlayerPlaced() override;
  void turnArrow();

  kv_Ref<kv_CoreControl> m_window;
  kv_Ref<kv_ImageMaterial> m_arrow;
};

// The name of the sector, as a picture that comes and goes by itself.
class MapTitle_UI final : public kv_CoreLayerUI {
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void show();
  void closeLater();
  void onOver();

  kv_Ref<kv_ImageLoadable> m_title;
};
