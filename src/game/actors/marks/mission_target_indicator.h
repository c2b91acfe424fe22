#pragma once

#include "base/maths/geometry.h"
#include "objects/ref.h"

class kv_CoreLayerUI;
class kv_ImageMaterial;
class kv_IRenderer;

// The sign with a gauge over what a mission defends. It is a screen that the UI manager keeps but never shows: its
// monster draws it. Without its document it does nothing.
class MissionTargetIndicator {
 public:
  MissionTargetIndicator();
  ~MissionTargetIndicator();
  MissionTargetIndicator(const MissionTargetIndicator&) = delete;

  void setGauge(double ratio);  // at 0 the gauge is hidden for good
  void hide();
  void render(kv_IRenderer& renderer, kv_Point above) const;  // centred, and standing on that point

  const kv_ImageMaterial* gauge() const { return m_gauge.get(); }

 private:
  kv_Ref<kv_CoreLayerUI> m_screen;
  kv_Ref<kv_ImageMaterial> m_gauge;
};
