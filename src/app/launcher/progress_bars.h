#pragma once

#include <string>

#include "base/maths/geometry.h"
#include "game/scenes/startup/progress_bar_sprite.h"

// The launcher's strip at the bottom of the screen: a gauge for the whole patch, one for the present pack or file, and
// a line of text. At the end a pulsing prompt takes their place until the player taps anywhere.
class kv_ProgressBars final : public platform::DisplayContainer {
 public:
  static inline const kv_EventType<> TOUCH_SCREEN{"touch_screen"};  // once

  explicit kv_ProgressBars(const kv_Rectangle& viewport);
  void dispose() override;

  // Fractions are not clamped.
  void SetMainProgress(double fraction);
  void SetSubProgress(double fraction) { m_subGauge->SetProgressBar(fraction); }
  void SetMessage(const std::string& text) { m_message->setText(text); }
  void SetFinish(int code);  // only 0 changes anything

  kv_Ref<platform::Bitmap> GetCursorBitmap();  // a new one; the latest is disposed of with the display
  const platform::BitmapView* prompt() const { return m_prompt.get(); }  // null before the end

 private:
  void pulse();
  void onClick();

  const kv_Rectangle m_viewport;
  kv_Ref<platform::BitmapView> m_strip, m_prompt;
  kv_Ref<kv_ProgressBarSprite> m_mainGauge, m_subGauge;
  kv_Ref<platform::TextField> m_message;
  kv_Ref<platform::Bitmap> m_cursor;
  int m_pulseCounter = 0;
};
