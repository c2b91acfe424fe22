#include "ui/core/second_tap.h"

#include <memory>
#include <utility>

#include "base/events/event_helper.h"
#include "engine/mouse.h"
#include "ui/core/input_hold.h"
#include "ui/ui_mgr.h"

void kv_PassSecondTap() {
  if (kv_UIMgr::INST) kv_UIMgr::INST->passSecondTap();
}

void kv_PassTaps(kv_CoreControl& window) {
  const auto hold = std::make_shared<kv_InputHold>(window);
  qd_EventHelper::DispatchEvent(kv_Mouse::SECOND_TAP_MS, [hold] { hold->release(); });
}

// So is the third of three quick taps. Whoever goes on tapping means the layer.
bool kv_OwnTaps::isMeantElsewhere(const kv_Mouse& mouse) {
  constexpr int LEFT = kv_MouseType::LBUTTON;
  if (mouse.IsKeyDownOnce(LEFT)) {
    const bool hadLast = std::exchange(m_lastPress, mouse.pressCount()) == mouse.pressCount() - 1;
    if (!mouse.isSecondTap()) m_passed = 0;
    else if (!hadLast) m_passed = 1;
    else m_passed = m_passed == 1 ? 2 : 0;
  }
  return m_passed > 0 && (mouse.IsKeyDown(LEFT) || mouse.IsKeyUpOnce(LEFT));
}
