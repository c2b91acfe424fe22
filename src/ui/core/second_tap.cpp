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

bool kv_OwnTaps::isMeantElsewhere(const kv_Mouse& mouse) {
  if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) {
    const bool hadFirst = std::exchange(m_lastPress, mouse.pressCount()) == mouse.pressCount() - 1;
    m_isMeantElsewhere = mouse.isSecondTap() && !hadFirst;
  }
  return m_isMeantElsewhere;
}
