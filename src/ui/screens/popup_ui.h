#pragma once

#include "ui/screens/layer_ui.h"

// The base of the game's screens that dim what lies behind them while they are active, and let no press through to it.
// Of several only the lowest dims, and no full-screen one, since nothing shows behind it.
class Popup_UI : public kv_CoreLayerUI {
 public:
  enum Shade { DARK, LIGHT };  // of what lies behind
  explicit Popup_UI(Shade shade = DARK) : m_shade(shade) { modeless = false; }
  void dispose() override;

 protected:
  void ActivedCall() override;
  void DeActivedCall() override;
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void moveToMiddle();  // of the view, wherever its document puts it

 private:
  void endEffects();

  const Shade m_shade;
  bool m_dims = false;
};
