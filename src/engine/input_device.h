#pragma once

#include "engine/keyboard.h"
#include "engine/mouse.h"
#include "engine/touch.h"

// The three input devices of the window. They record what arrives between frames; the engine root reads them once a
// frame and offers them to its layers. While the application is inactive they are stopped and empty.
class kv_InputDevice final : public kv_IBase {
 public:
  kv_InputDevice(const kv_Ref<platform::Notifier>& stage, platform::DisplayContainer* target,
                 const kv_Mouse::Convert& convert);
  void dispose() override;
  void clear();

  bool Start();
  void Stop();
  bool Pause() const { return m_pausing; }
  void setPause(bool pause);

  // Around a frame's reading of the devices. What has arrived is gone at its end.
  void Begin();
  void End();

  kv_Keyboard& Keyboard() { return *m_keyboard; }
  kv_Mouse& Mouse() { return *m_mouse; }
  kv_Touch& Touch() { return *m_touch; }

 private:
  void onActivate() { Start(); }

  kv_Ref<kv_Keyboard> m_keyboard;
  kv_Ref<kv_Mouse> m_mouse;
  kv_Ref<kv_Touch> m_touch;
  bool m_pausing = false;
};
