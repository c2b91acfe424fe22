/*
 * Lays out the strip, two gauges and a message line from the viewport's edges, and swaps them for
 * a prompt at the end. SetFinish() makes the change: it removes the children, adds the prompt and
 * attaches a click and a frame listener. pulse() then varies the glow until onClick() detaches
 * both and sends TOUCH_SCREEN.
 */
#include "app/launcher/progress_bars.h"

#include "app/launcher/progress_pictures.h"
#include "base/maths/numbers.h"
#include "objects/result.h"

namespace {

constexpr std::uint32_t WHITE = 0xFFFFFF;
constexpr platform::Glow PROMPT_GLOW{
    .color = WHITE, .alpha = 0.8, .blurX = 1, .blurY = 1, .quality = 3, .faintColor = 0};

// From 2 up to 3, down to 1 and back, in 120 frames.
double pulseStrength(int frame) {
  // The division holds each of the 40 steps for 3 frames. Frame 30 is step 10 and gives 3, frame
  // 90 is step 30 and gives 1, and step 39 gives 1.9, which joins on to the 2 of step 0.
  const int step = frame / 3 % 40;
  return 2 + 0.1 * (step <= 10 ? step : step <= 30 ? 20 - step : step - 40);
}

}  // namespace

kv_ProgressBars::kv_ProgressBars(const kv_Rectangle& viewport)
    : m_viewport(viewport),
      m_strip(kv_Make<platform::BitmapView>(kv_ProgressPictures::bg_gages())),
      m_message(kv_Make<platform::TextField>()) {
  const int bottom = kv_ToInt(viewport.bottom()), gaugeWidth = kv_ToInt(viewport.right()) - 70;
  m_strip->scaleX = viewport.width / m_strip->width();
  m_strip->y = bottom - m_strip->height();
  m_subGauge = kv_Make<kv_ProgressBarSprite>(kv_ProgressPictures::bar2(), 30, bottom - 50, gaugeWidth, 12, 12, WHITE);
  m_mainGauge = kv_Make<kv_ProgressBarSprite>(kv_ProgressPictures::bar1(), 30, bottom - 30, gaugeWidth, 21, 21, WHITE);

  m_message->setFormat({.size = 16, .color = WHITE, .bold = true, .align = platform::TextFormat::Align::Right});
  m_message->setSize(gaugeWidth, 26);
  m_message->mouseEnabled = false;
  // With the width set above, the right end of the text lies 25 short of the viewport's right
  // edge.
  m_message->x = viewport.right() - gaugeWidth - 25;
  m_message->y = bottom - 76;

  // The strip goes in first, so that the gauges and the text lie over it.
  addChild(m_strip);
  addChild(m_subGauge);
  addChild(m_mainGauge);
  addChild(m_message);
}

void kv_ProgressBars::dispose() {
  m_mainGauge->dispose();
  m_subGauge->dispose();
  m_strip->bitmap = nullptr;
  if (m_prompt) m_prompt->bitmap = nullptr;
  kv_SafeDispose(m_cursor.get());
  DisplayContainer::dispose();
}

void kv_ProgressBars::SetMainProgress(double fraction) {
  m_mainGauge->SetProgressBar(fraction);
  m_mainGauge->SetMessage(std::to_string(kv_ToInt(fraction * 100)) + "%");
}

kv_Ref<platform::Bitmap> kv_ProgressBars::GetCursorBitmap() { return m_cursor = kv_ProgressPictures::ui_cursor_test(); }

void kv_ProgressBars::SetFinish(int code) {
  // A second call is ignored, so the listeners are attached once. The removed gauges and text stay
  // alive in their members, and their setters can still be called.
  if (code != 0 || m_prompt) return;
  while (!children().empty()) removeChild(children().back().get());
  fillRect(m_viewport.width, m_viewport.height, 0u);  // takes a click anywhere

  m_prompt = kv_Make<platform::BitmapView>(kv_ProgressPictures::touch_btn());
  m_prompt->x = m_viewport.right() - m_prompt->width() - 20;
  m_prompt->y = m_viewport.bottom() - m_prompt->height() - 5;
  m_prompt->glow = PROMPT_GLOW;
  addChild(m_prompt);
  add<&kv_ProgressBars::onClick>(CLICK, this);
  if (stage()) stage()->add<&kv_ProgressBars::pulse>(platform::Stage::ENTER_FRAME, this);
}

void kv_ProgressBars::pulse() { m_prompt->glow->strength = pulseStrength(++m_pulseCounter); }

void kv_ProgressBars::onClick() {
  // Both listeners go before the event is sent, so a further tap cannot send it again and a
  // handler may dispose of this display.
  remove<&kv_ProgressBars::onClick>(CLICK, this);
  stage()->remove<&kv_ProgressBars::pulse>(platform::Stage::ENTER_FRAME, this);
  dispatch(TOUCH_SCREEN);
}
