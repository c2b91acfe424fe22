#pragma once

#include "ui/screens/layer_ui.h"

// The small window in which a building makes something. So far it has neither building nor dots, and never ends.
class LayerCraftSucessUI : public kv_CoreLayerUI {
 public:
  void SetInitData() { setOpacity(1); }
  double Opacity() const { return m_opacity; }
  void setOpacity(double opacity) {
    m_opacity = opacity;
    LocalColor().setAlpha(opacity);
  }

 private:
  double m_opacity = 1;
};
