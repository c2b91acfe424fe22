#pragma once

#include "game/scenes/loading/loading_bar.h"
#include "platform/display/text_field.h"

// The loading screen's picture: a background, a blinking caption in the corner, and a tip under its heading. A picture
// that has not been read when a loading turns black is left out of that loading.
class LoadingSimple final : public LoadingBar {
 public:
  LoadingSimple();

 private:
  bool loadingBarInit() override;
  void loadingBarExit() override;
  void loopCall(double elapsed) override;

  void layOutBackground(double stageWidth, double stageHeight);
  void layOutTip(double stageWidth, double stageHeight);
  void chooseTip();

  using View = const kv_Ref<platform::BitmapView>;
  View m_background, m_caption, m_tipFrame;
  const kv_Ref<platform::TextField> m_tip = kv_Make<platform::TextField>();
  bool m_isBrightening = false;
};
