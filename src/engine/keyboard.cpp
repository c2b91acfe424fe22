/*
 * Keeps two states for each key, the present one and an earlier one, and reads a change from the
 * difference between them. Events write both on arrival, and End() makes them equal, so that a
 * press or release counts as new for one frame. The queries index the arrays unchecked: they take
 * slots from 0 to KEYS - 1, not the raw codes of special keys.
 */
#include "engine/keyboard.h"

#include "base/time/time_helper.h"
#include "platform/input/input.h"

namespace {

constexpr int SPECIAL = 0x1000000;

// KEYS for a key that is not recorded.
int slotOf(int code) {
  // The mask drops the bit of SPECIAL: 0x1000016 leaves 22, and 22 + 256 is slot 278. What lands
  // outside the table becomes KEYS, which the handlers ignore.
  const int slot = code > SPECIAL ? int(std::uint32_t(code) & 0xF0FFFFFF) + 256 : code;
  return slot >= 0 && slot < kv_Keyboard::KEYS ? slot : kv_Keyboard::KEYS;
}

}  // namespace

kv_Keyboard::kv_Keyboard(kv_Ref<platform::Notifier> target) : m_target(std::move(target)) { clear(); }

void kv_Keyboard::dispose() {
  // Before the target is let go, because Stop() does nothing without one.
  Stop();
  m_target = nullptr;
  kv_IBase::dispose();
}

void kv_Keyboard::clear() {
  m_buffer.fill(false);
  m_beforeBuffer.fill(false);
  m_timeBuffer.fill(-1);
}

bool kv_Keyboard::Start() {
  if (!m_target) return false;
  m_target->add<&kv_Keyboard::onDown>(platform::KEY_DOWN, this);
  m_target->add<&kv_Keyboard::onUp>(platform::KEY_UP, this);
  m_target->add<&kv_Keyboard::onFocusLost>(platform::FOCUS_LOST, this);
  return true;
}

void kv_Keyboard::Stop() {
  if (!m_target) return;
  m_target->remove<&kv_Keyboard::onDown>(platform::KEY_DOWN, this);
  m_target->remove<&kv_Keyboard::onUp>(platform::KEY_UP, this);
  m_target->remove<&kv_Keyboard::onFocusLost>(platform::FOCUS_LOST, this);
  clear();
}

void kv_Keyboard::setPause(bool pause) {
  // Setting the same state again must not forget the keys that are held.
  if (std::exchange(m_pausing, pause) != pause) clear();
}

bool kv_Keyboard::IsAnyKeyDown() const {
  // Shift, Control, space and the arrow keys lie below 48 and do not count here, though they do in
  // the two queries below.
  for (int code = 48; code <= 121; ++code)
    if (IsKeyDown(code)) return true;
  return false;
}

bool kv_Keyboard::IsAnyKeyDownOnce() const {
  for (int code = 0; code < KEYS; ++code)
    if (IsKeyDownOnce(code)) return true;
  return false;
}

bool kv_Keyboard::IsAnyKeyUpOnce() const {
  for (int code = 0; code < KEYS; ++code)
    if (IsKeyUpOnce(code)) return true;
  return false;
}

int kv_Keyboard::KeyDownDelay(int code) const {
  return IsKeyDown(code) ? int(qd_TimeHelper::GetRealTickCount() - m_timeBuffer[std::size_t(code)]) : 0;
}

// State changes on arrival and not at the next frame: else a tap between two frames would be lost.
void kv_Keyboard::onDown(int code) {
  const auto slot = std::size_t(slotOf(code));
  if (m_pausing || slot == KEYS) return;
  if (!m_beforeBuffer[slot]) m_timeBuffer[slot] = qd_TimeHelper::GetRealTickCount();
  // A repeat for a key held since an earlier frame finds both states true and changes neither them
  // nor its time.
  m_beforeBuffer[slot] = std::exchange(m_buffer[slot], true);
}

void kv_Keyboard::onUp(int code) {
  const auto slot = std::size_t(slotOf(code));
  if (m_pausing || slot == KEYS) return;
  // After a press and a release between two frames the earlier state is true and the present one
  // false, so the tap reads as IsKeyUpOnce().
  m_beforeBuffer[slot] = std::exchange(m_buffer[slot], false);
}

void kv_Keyboard::onFocusLost() {
  // The releases may go to another window, so held keys are let go here and read as released for
  // one frame.
  m_beforeBuffer = m_buffer;
  m_buffer.fill(false);
}

void kv_Keyboard::End() {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  // A key that went down in this frame is timed from the frame's end, so KeyDownDelay() leaves out
  // the wait before it was read.
  for (std::size_t slot = 0; slot < KEYS; ++slot)
    if (m_buffer[slot] && !m_beforeBuffer[slot]) m_timeBuffer[slot] = now;
  m_beforeBuffer = m_buffer;
}

int EtcHelper::GetTestInput(const kv_Keyboard& keyboard) {
  constexpr int SHIFT = 16, CONTROL = 17;
  // Control wins over Shift: with both held, 3 gives 23. Shift with 0 gives 20.
  const int added = keyboard.IsKeyDown(CONTROL) ? 20 : keyboard.IsKeyDown(SHIFT) ? 10 : 0;
  for (int digit = 9; digit >= 0; --digit)
    if (keyboard.IsKeyDownOnce('0' + digit)) return added + (digit == 0 ? 10 : digit);
  return -1;
}
