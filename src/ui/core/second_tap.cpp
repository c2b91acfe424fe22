#include "ui/core/second_tap.h"

#include <utility>

#include "base/time/time_locker.h"
#include "engine/mouse.h"
#include "objects/client_state.h"

static kv_TimeLocker& passing = kv_ClientState<kv_TimeLocker>();

void kv_PassSecondTap() { passing.lock(kv_Mouse::SECOND_TAP_MS); }

bool kv_isPassed(kv_Point press) {
  constexpr int NEAR = kv_Mouse::FINGER_WIDTH;
  static kv_Point last;
  return qd_PointHelper::DistSQ(std::exchange(last, press), press) <= NEAR * NEAR && passing.isLock();
}
