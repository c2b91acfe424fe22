#pragma once

#include "ui/screens/layer_ui.h"

class kv_ListControl;

// The fish book: the spots of the world map that have water, and what swims at the selected one.
class FishingBook_UI final : public kv_CoreLayerUI {
 public:
  FishingBook_UI();

  void SetFishList(int fishingPlaceCid);

 private:
  void InitializedCall() override;
  void ActivatingCall() override;

  kv_Ref<kv_ListControl> m_spots, m_fish;
};
