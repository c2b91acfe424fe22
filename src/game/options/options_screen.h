#pragma once

#include "game/options/render_tab.h"
#include "game/options/sound_tab.h"
#include "ui/screens/page_tabs.h"

// The device's settings and what concerns the account, on five tabs. Each tab stores a choice as it is made, so closing
// saves nothing. The state monitor does not hear the screen open.
class Option_UI final : public kv_CoreLayerUI {
 public:
  enum EOptionType : int { TAB_RENDER, TAB_SOUND, TAB_USEAGREEMNET, TAB_CUSTOMMER, TAB_ACCOUNT, MAX };

  Option_UI();
  void dispose() override;

  // The sliders follow the pointer wherever it is.
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseMove(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;

  kv_PageTabs m_tabs;
  RenderTab m_render;
  const kv_Ref<SoundTab> m_sound;
};
