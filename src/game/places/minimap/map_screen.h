#pragma once

#include "game/places/minimap/map_view.h"

// The whole sector in a window. A tap on one of its places makes that the guide target.
class Map_UI final : public MapView_UI {
 public:
  Map_UI();

 private:
  void InitializedCall() override;
  void onPictureFitted(kv_Point leftOver) override;
  void onObjectsMade(const Records& records) override;
  void onMarked(std::size_t object, bool on) override;
  void clearObjects() override;

  kv_Point m_corner;  // of the picture's box
  std::vector<kv_Ref<kv_CoreLayerUI>> m_labels;
};
