#include "ui/core/second_tap.h"

#include <memory>
#include <utility>

#include "base/events/event_helper.h"
#include "base/time/time_locker.h"
#include "engine/core_engine.h"
#include "engine/input_device.h"
#include "engine/mouse.h"
#include "objects/client_state.h"
#include "ui/core/input_hold.h"

namespace {

struct Passing {
  kv_TimeLocker time;
  kv_Point place;
};
Passing& passing = kv_ClientState<Passing>();

}  // namespace

void kv_PassSecondTap() {
  kv_InputDevice* const device = kv_EngineINST ? kv_EngineINST->InputDevice() : nullptr;
  if (!device) return;
  passing.time.lock(kv_Mouse::SECOND_TAP_MS);
  passing.place = device->Mouse().GetDownPos(kv_MouseType::LBUTTON);
}

bool kv_isPassed(kv_Point press) {
  constexpr int NEAR = kv_Mouse::FINGER_WIDTH;
  return passing.time.isLock() && qd_PointHelper::DistSQ(passing.place, press) <= NEAR * NEAR;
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
