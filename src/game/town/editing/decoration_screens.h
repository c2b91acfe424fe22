#pragma once

#include "ui/screens/layer_ui.h"

class kv_ItemBase;
class kv_ListControl;
class kv_TextLabel;

// The decoration mode's list of what the player can put up, out of the warehouse. A tap begins the placing, unless the
// town is full.
class Deco_PlacementUI final : public kv_CoreLayerUI {
 public:
  Deco_PlacementUI();

  void UpdateList();
  void UpdateCount();

  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;
  void choose(int index);

  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_TextLabel> m_count, m_maximum;
};

// How many decorations stand in the town, and how many may, beside the placement buttons.
class DecoCountUI final : public kv_CoreLayerUI {
 public:
  DecoCountUI();
  void UpdateCount();

 private:
  void ActivedCall() override;
};
