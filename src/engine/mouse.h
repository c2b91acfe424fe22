#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "base/maths/geometry.h"
#include "base/mouse_type.h"
#include "engine/input_queue.h"
#include "engine/second_tap.h"
#include "platform/input/input.h"

// One event of the mouse.
struct kv_MouseEventBuffer {
  std::uint32_t m_iFrameCtr = 0;  // its number once it is applied
  int m_eventType = kv_EMouseEventType::NONE;
  int m_buttonType = kv_MouseType::NONE;
  std::int64_t m_occurTime = 0;  // on the game clock
  std::int64_t m_realTime = 0;
  bool m_hasPosition = false;
  kv_Point m_position;  // in the window; once it is applied, on the design screen
  int m_delta = 0;      // of the wheel
};

// The mouse of the game. Events wait for the frame, which applies one at a time and lets the layers ask after each: a
// question ending in "Once" is true only while its event is the last one applied. Places are on the design screen.
class kv_Mouse final : public kv_IBase {
 public:
  static constexpr int MAX_HISTORY = 4, DBL_CLICK_SPEED = 480, DBL_CLICK_RADIUS_SQ = 64, DIST_STARTDRAG = 20;
  using Convert = std::function<kv_Point(kv_Point)>;  // from the window to the design screen

  // Only what is aimed into the target's containers counts.
  kv_Mouse(kv_Ref<platform::Notifier> stage, platform::DisplayContainer* target, Convert convert = nullptr);
  void dispose() override;
  void clear();
  // Tells what a press there could act on. One that was meant for something else is only a move.
  void setLook(std::function<kv_Sight(kv_Point)> look) { m_look = std::move(look); }

  bool Start();  // false: nothing to listen to
  void Stop();
  bool Pause() const { return m_pausing; }
  void setPause(bool pause);

  bool IsKeyDown(int button) const { return latest(button).m_eventType == kv_EMouseEventType::BUTTON_DOWN; }
  bool IsKeyUp(int button) const { return latest(button).m_eventType == kv_EMouseEventType::BUTTON_UP; }
  bool IsKeyDownOnce(int button) const { return IsKeyDown(button) && isNews(button); }
  bool IsKeyUpOnce(int button) const { return IsKeyUp(button) && isNews(button); }
  bool IsDblKeyDownOnce(int button) const;
  bool IsDblKeyUpOnce(int button) const;
  bool IsMovingOnce() const { return isNews(kv_MouseType::NONE, kv_EMouseEventType::MOVE); }
  bool IsWheelingOnce() const { return isNews(kv_MouseType::MBUTTON, kv_EMouseEventType::WHEEL); }
  int Wheeling() const { return IsWheelingOnce() ? latest(kv_MouseType::MBUTTON).m_delta : 0; }
  bool IsDrag(int button) const;
  bool IsDragOnce(int button) const { return IsKeyUpOnce(button) && IsDrag(button); }
  int KeyDownDelay(int button) const;  // game milliseconds, 0 when not held
  bool IsLeaveOut() const { return m_isOutStage; }
  kv_Point CurPos() const { return m_ptCurPos; }
  kv_Point GetDownPos(int button) const { return m_listDownPos[std::size_t(button)]; }

  int Begin();  // how many events the frame has, at least an empty one
  const kv_MouseEventBuffer* NextBuffer();
  void End();
  bool Exist() const;

 private:
  using History = std::array<kv_MouseEventBuffer, MAX_HISTORY>;  // newest first

  void onMouse(const platform::MouseInput& input);
  void apply(kv_MouseEventBuffer event);
  void remember(const kv_MouseEventBuffer& event);
  void passOver(kv_MouseEventBuffer& event);
  const kv_MouseEventBuffer& latest(int button) const { return m_stackHistory[std::size_t(button)].front(); }
  bool isNews(int button) const { return latest(button).m_iFrameCtr == m_iFrameCtr; }
  bool isNews(int button, int type) const { return latest(button).m_eventType == type && isNews(button); }
  bool isDouble(int button, int type) const;

  kv_Ref<platform::Notifier> m_stage;
  platform::DisplayContainer* m_target;
  Convert m_convert;
  kv_InputQueue<kv_MouseEventBuffer> m_queue;
  std::array<History, 4> m_stackHistory;
  std::array<kv_Point, 4> m_listDownPos;
  std::array<bool, 4> m_held{};  // as told by the window, before the frame knows
  kv_Point m_ptCurPos;
  std::uint32_t m_iFrameCtr = 0;
  std::function<kv_Sight(kv_Point)> m_look;
  kv_SecondTap m_secondTap;
  std::int64_t m_frameAt = 0, m_frameBefore = 0, m_passedOverAt = 0;  // on the real clock; 0: no press is passed over
  bool m_isOutStage = false, m_pausing = false;
};
