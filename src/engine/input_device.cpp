/*
 * Treats keyboard, mouse and touch as one device, passing each call on to all three. It also
 * follows the application: deactivation stops and empties them, activation starts them again. A
 * frame's reading lies between Begin() and End().
 */
#include "engine/input_device.h"

#include "platform/loop.h"

kv_InputDevice::kv_InputDevice(const kv_Ref<platform::Notifier>& stage, platform::DisplayContainer* target,
                               const kv_Mouse::Convert& convert)
    : m_keyboard(kv_Make<kv_Keyboard>(stage)),
      m_mouse(kv_Make<kv_Mouse>(stage, target, convert)),
      m_touch(kv_Make<kv_Touch>(stage, target, convert)) {
  platform::application().add<&kv_InputDevice::Stop>(platform::DEACTIVATE, this);
  platform::application().add<&kv_InputDevice::onActivate>(platform::ACTIVATE, this);
}

void kv_InputDevice::dispose() {
  // The application holds a plain pointer to this object, so both listeners go before the devices
  // do.
  platform::application().remove<&kv_InputDevice::Stop>(platform::DEACTIVATE, this);
  platform::application().remove<&kv_InputDevice::onActivate>(platform::ACTIVATE, this);
  m_mouse->dispose();
  m_keyboard->dispose();
  m_touch->dispose();
  kv_IBase::dispose();
}

void kv_InputDevice::clear() {
  m_keyboard->clear();
  m_mouse->clear();
  m_touch->clear();
}

// Ends at the first device that returns false; those after it are not started.
bool kv_InputDevice::Start() { return m_keyboard->Start() && m_mouse->Start() && m_touch->Start(); }

void kv_InputDevice::Stop() {
  m_keyboard->Stop();
  m_mouse->Stop();
  m_touch->Stop();
  // The mouse's Stop() just stops listening. Without this, its queue and held buttons would
  // outlive the pause in input.
  clear();
}

void kv_InputDevice::setPause(bool pause) {
  m_pausing = pause;
  m_keyboard->setPause(pause);
  m_mouse->setPause(pause);
  m_touch->setPause(pause);
}

void kv_InputDevice::Begin() {
  m_mouse->Begin();
  m_keyboard->Begin();
  m_touch->Begin();
}

void kv_InputDevice::End() {
  m_keyboard->End();
  m_mouse->End();
  m_touch->End();
}
