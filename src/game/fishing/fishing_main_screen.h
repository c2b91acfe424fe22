#pragma once

#include "ui/screens/layer_ui.h"

class FishingEquip_UI;

// The player as an angler: stats, level and catches, and the rod and lure, which a popup of its own changes.
class FishingMain_UI final : public kv_CoreLayerUI {
 public:
  FishingMain_UI();
  void dispose() override;

  FishingEquip_UI* EquipUI() const { return m_equip.get(); }  // null without its document

 private:
  ~FishingMain_UI() override;
  void InitializedCall() override;
  void ActivatingCall() override;
  void ActivedCall() override {}  // neither this nor the next tells the state monitor
  void DeActivatingCall() override {}
  void redraw() override;

  void showStats();
  void showExperience();

  kv_Ref<FishingEquip_UI> m_equip;
};
