/*
 * Measures the leader's wait and the countdown from stored start ticks; an empty optional means
 * that the span is not running. Nothing fires by itself, so callers have to ask isLeaderLate and
 * secondsLeft.
 */
#include "game/multiplayer/room_clock.h"

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"

namespace {

// Whole seconds, rounded down: 1999 ticks give 1.
int secondsSince(std::int64_t tick) { return int((qd_TimeHelper::GetTickCount() - tick) / 1000); }

}  // namespace

// --- The leader ---

void RoomClock::leaderWaits() {
  if (!m_leaderSince && !m_start) m_leaderSince = qd_TimeHelper::GetTickCount();
}

bool RoomClock::isLeaderLate() const {
  constexpr int LIMIT = 300;  // seconds
  return m_leaderSince && secondsSince(*m_leaderSince) >= LIMIT;
}

// --- The countdown ---

void RoomClock::start() {
  m_start = qd_TimeHelper::GetTickCount();
  m_leaderSince.reset();
  m_seconds = m_pickers > 0 ? kv_ConstVars::MULTIWAITROOM_WAIT_TIME_ON_PARTNER_SELECTING
                            : kv_ConstVars::MULTIWAITROOM_WAIT_TIME_DEFAULT;
}

// Needs a running countdown, as m_start is read unchecked. The result goes below 0 once the time
// is over.
int RoomClock::secondsLeft() const { return m_seconds - secondsSince(*m_start); }

void RoomClock::beginPicking(std::uint32_t user) {
  ++m_pickers;
  m_picking.insert(user);
}

void RoomClock::endPicking(std::uint32_t user) {
  if (m_picking.erase(user)) --m_pickers;
  // Restarts only if that shortens the wait: with a default of 10, 25 seconds left become 10, but
  // 7 stay 7.
  if (m_start && m_pickers == 0 && secondsLeft() > kv_ConstVars::MULTIWAITROOM_WAIT_TIME_DEFAULT) start();
}
