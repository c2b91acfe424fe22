/*
 * Plays the start logos in turn as a small state machine driven by the stage's frame event. The
 * pictures are requested together, and the frame handler starts only after the last answer, so
 * their order of arrival does not matter. onFrame() moves the opacity by real elapsed time, and
 * begin() selects the next logo or, past the last, calls the exit. One shared reference holds the
 * running bar: isPlaying() tests it, and reset() clears it before func_exit runs.
 */
#include "game/scenes/startup/logo_helper.h"

#include <algorithm>
#include <array>

#include "base/stage_helper.h"
#include "base/time/time_helper.h"
#include "files/file_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "platform/display/display.h"

namespace {

struct Logo {
  const char* path;
  double stageWidth, stageHeight;  // on which it has its own size
};
constexpr Logo LOGOS[] = {{"app:/install/logo/dun_logo_530x97.png", 1136, 647},
                          {"app:/install/logo/pyx_logo_911x719.png", 1600, 1200}};
constexpr std::size_t COUNT = std::size(LOGOS);
constexpr double FADE_RATE = 1.5;  // a second

class _LogoBar final : public platform::DisplayContainer {
 public:
  _LogoBar(kv_Call<> leaving, std::array<kv_Call<>, COUNT> pauses);

 private:
  enum Phase { FADE_IN, HOLD, FADE_OUT };

  void onLoaded(std::size_t index, const kv_Ref<platform::Bitmap>& picture);
  void begin(std::size_t piece);
  void onFrame();
  // Emptied before it runs, so the later frames of the same hold call an empty one, which does
  // nothing.
  void pause() { std::exchange(m_pauses[m_piece], nullptr)(); }

  const kv_Call<> m_leavingEvent;
  std::array<kv_Call<>, COUNT> m_pauses;
  std::array<kv_Ref<platform::BitmapView>, COUNT> m_contents;
  std::size_t m_loadedCtr = 0, m_piece = 0;
  Phase m_phase = FADE_IN;
  double m_level = 0;  // the opacity; from 1 to 2 while it holds
  std::int64_t m_beforeTick = 0;
};

_LogoBar::_LogoBar(kv_Call<> leaving, std::array<kv_Call<>, COUNT> pauses)
    : m_leavingEvent(std::move(leaving)), m_pauses(std::move(pauses)) {
  for (std::size_t index = 0; index < COUNT; ++index)
    qd_FileHelper::Load_Image_Native(LOGOS[index].path,
                                     {this, [=, this](const auto& picture) { onLoaded(index, picture); }});
}

void _LogoBar::onLoaded(std::size_t index, const kv_Ref<platform::Bitmap>& picture) {
  const double width = stage()->fullScreenWidth(), height = stage()->fullScreenHeight();
  const auto view = m_contents[index] = kv_Make<platform::BitmapView>(picture);
  // The smaller ratio keeps the logo within the screen: at 1920 by 1080 the first gets min(1.690,
  // 1.669) = 1.669.
  view->scaleX = view->scaleY = std::min(width / LOGOS[index].stageWidth, height / LOGOS[index].stageHeight);
  view->x = (width - view->width()) / 2;
  view->y = (height - view->height()) / 2;
  view->alpha = 0;
  addChild(view);
  if (++m_loadedCtr < COUNT) return;
  stage()->add<&_LogoBar::onFrame>(platform::Stage::ENTER_FRAME, this);
  begin(0);
}

void _LogoBar::begin(std::size_t piece) {
  // The exit call takes this bar off the stage and disposes of it, so no member may be used
  // afterwards.
  if (piece == COUNT) return m_leavingEvent();
  m_piece = piece;
  m_phase = FADE_IN;
  m_level = 0;
  m_beforeTick = qd_TimeHelper::GetRealTickCount();
}

// Time that overshoots a phase is not carried into the next.
void _LogoBar::onFrame() {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  const double elapsed = double(now - std::exchange(m_beforeTick, now)) / 1000;
  platform::BitmapView& view = *m_contents[m_piece];
  // The pause must come first, as begin() moves m_piece on to the next logo.
  if (!view.bitmap) return pause(), begin(m_piece + 1);
  switch (m_phase) {
    case FADE_IN:
      // At 1.5 a second a fade takes about 0.67 seconds; a frame of 40 ms adds 0.06.
      if ((m_level += FADE_RATE * elapsed) >= 1) m_level = 1, m_phase = HOLD;
      break;
    case HOLD:
      pause();
      // Set back from 2 to 1, or the fade-out would spend its first part above full opacity.
      if ((m_level += elapsed) >= 2) m_level = 1, m_phase = FADE_OUT;
      break;
    case FADE_OUT:
      m_level -= FADE_RATE * elapsed;
      break;
  }
  view.alpha = std::clamp(m_level, 0.0, 1.0);
  if (m_phase == FADE_OUT && m_level <= 0) begin(m_piece + 1);
}

kv_Ref<_LogoBar>& shown = *new kv_Ref<_LogoBar>;

}  // namespace

namespace qd_LogoHelper {

void Play(kv_Call<> func_exit, kv_Call<> func_pause1, kv_Call<> func_pause2) {
  if (isPlaying()) return;
  const kv_Call<> firstPause = [func_pause1] { qd_LoadingBarHelper::init(), func_pause1(); };
  shown = kv_Make<_LogoBar>([func_exit] { reset(), func_exit(); }, std::array{firstPause, std::move(func_pause2)});
  qd_Helper::stage()->addChild(shown);
}

bool isPlaying() { return bool(shown); }

void reset() {
  // The shared reference is emptied first, while the local one keeps the bar alive through its
  // disposal.
  const auto logo = std::exchange(shown, nullptr);
  if (logo) logo->removeFromParent(), logo->dispose();
}

}  // namespace qd_LogoHelper
