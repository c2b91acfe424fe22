#pragma once

#include "ui/screens/layer_ui.h"

class kv_ImageMaterial;

// The second that passes before an upgrade is asked for. It takes all input meanwhile, and raises
// ITEMUPGRADEPROGRESS_PROGRESS_DONE once each time that it opens.
class ItemUpgrade_Progress final : public kv_CoreLayerUI {
 public:
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  bool IsIn(int, int) const override { return true; }

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void fillGauge();

  kv_Ref<kv_ImageMaterial> m_left, m_right;
  double m_progress = 0;
  int m_activations = 0, m_ends = 0;
};
