#pragma once

#include <array>
#include <cstdint>

#include "platform/notifier.h"

// Which keys are held, and which went down or up since the last frame. Keys are the platform's virtual key codes; the
// special keys of phones follow from 256: back is 278.
class kv_Keyboard final : public kv_IBase {
 public:
  static constexpr int KEYS = 384;

  explicit kv_Keyboard(kv_Ref<platform::Notifier> target);
  void dispose() override;
  void clear();

  bool Start();  // false: nothing to listen to
  void Stop();
  bool Pause() const { return m_pausing; }
  void setPause(bool pause);

  bool IsKeyDown(int code) const { return m_buffer[std::size_t(code)]; }
  bool IsKeyUp(int code) const { return !IsKeyDown(code); }
  bool IsKeyDownOnce(int code) const { return IsKeyDown(code) && !m_beforeBuffer[std::size_t(code)]; }
  bool IsKeyUpOnce(int code) const { return !IsKeyDown(code) && m_beforeBuffer[std::size_t(code)]; }
  bool IsAnyKeyDown() const;  // digits, letters, keypad, F1 to F10
  bool IsAnyKeyDownOnce() const;
  bool IsAnyKeyUpOnce() const;
  int KeyDownDelay(int code) const;  // real milliseconds, 0 when not held

  int Begin() const { return 1; }  // passes of the frame
  void End();

 private:
  void onDown(int code);
  void onUp(int code);
  void onFocusLost();

  kv_Ref<platform::Notifier> m_target;
  std::array<bool, KEYS> m_buffer{}, m_beforeBuffer{};
  std::array<std::int64_t, KEYS> m_timeBuffer{};
  bool m_pausing = false;
};

namespace EtcHelper {

// The digit that went down in this frame, "0" being 10; 10 more with Shift, 20 with Control. -1 for none.
int GetTestInput(const kv_Keyboard& keyboard);

}  // namespace EtcHelper
