/*
 * Keeps a game clock that can be slowed, sped up or paused, beside the real clock and an estimate
 * of the server's time. All of it lives in one State. GetTickCount adds the real time since the
 * last reading, times the scale; pausing, resuming and changing the speed go through setScale,
 * which takes such a reading before it switches.
 */
#include "base/time/time_helper.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/maths/numbers.h"
#include "platform/clock.h"

namespace qd_TimeHelper {

namespace {
struct State {
  double elapsed = double(platform::nowMs());
  std::int64_t before = platform::nowMs();
  double scale = 1;     // 0 while paused
  double setScale = 1;  // for the end of the pause
  std::uint32_t pauseMask = 0;
  std::int64_t pauseStart = 0, pauseTotal = 0;
  double serverSeconds = 0;
  std::int64_t serverAsked = 0, serverSince = 0;  // the request under way, and the one that was answered
};
State state;

// Every change of the speed takes a reading first, so that each stretch of time counts at its own speed.
void setScale(double scale) {
  GetTickCount();
  if (std::exchange(state.scale, scale) != scale) notices().dispatch(SCALE_CHANGED);
}
}  // namespace

std::int64_t GetRealTickCount() { return platform::nowMs(); }

std::int64_t GetTickCount() {
  const std::int64_t now = platform::nowMs();
  // At scale 2, 100 ms add 200. The sum is a double, so fractions carry over to the next reading.
  state.elapsed += double(now - std::exchange(state.before, now)) * state.scale;
  return std::int64_t(state.elapsed);
}

void PauseTick(std::uint32_t key) {
  if (key == 0) return;
  // Only the first key starts the pause; later ones join it.
  if (state.pauseMask == 0) state.pauseStart = platform::nowMs();
  state.pauseMask |= key;
  setScale(0);
}

void ResumeTick(std::uint32_t key) {
  if (state.pauseMask == 0) return;
  state.pauseMask &= ~key;
  // With keys 1 and 2 set, taking back 1 leaves the clock paused.
  if (state.pauseMask != 0) return;
  state.pauseTotal += platform::nowMs() - state.pauseStart;
  setScale(state.setScale);
}

void ResetPauseTick() {
  state.pauseMask = 0;
  state.pauseStart = state.pauseTotal = 0;
  setScale(1);
}

bool IsPaused() { return state.scale == 0; }
std::int64_t GetPauseTatalTick() { return state.pauseTotal; }
std::int64_t GetUnpausedTick() {
  // During a pause this stands still at the moment it began.
  return (state.pauseMask == 0 ? platform::nowMs() : state.pauseStart) - state.pauseTotal;
}

void SetTimeScale(double value) {
  // Put this way round, the test turns NaN away, too.
  if (IsPaused() || !(value > 0)) return;
  state.setScale = std::clamp(value, 0.1, 10.0);
  setScale(state.setScale);
}

double GetTimeScale() { return state.scale; }

platform::Notifier& notices() {
  // Never freed, so it is still there while other statics are destroyed.
  static const auto& notifier = *new kv_Ref<platform::Notifier>(kv_Make<platform::Notifier>());
  return *notifier;
}

double Trim(double value) { return kv_Round(value * 1000) / 1000; }
bool IsEqualTrim(double a, double b) { return std::abs(a - b) < 0.001; }

void ReqServerTimeStamp() { state.serverAsked = platform::nowMs(); }
// Counts from the sending of the request: asked at 1000 ms and answered with 50, the time at 3500
// ms is 52.5.
void RecvServerTimeStamp(double seconds) { state.serverSeconds = seconds, state.serverSince = state.serverAsked; }
double GetServerTimeStamp() { return state.serverSeconds + double(platform::nowMs() - state.serverSince) * 0.001; }

void reset() { state = State(); }

}  // namespace qd_TimeHelper

bool kv_Cycle::CanCycle() {
  // A remainder of exactly 0 passes, and passing resets the cycle.
  if (RemainCycle() < 0) return false;
  ResetCycle();
  return true;
}

kv_Timer::kv_Timer(double delayMs, int repeatCount) : m_timer(delayMs, repeatCount) {
  m_timer.onTimer = {this, [this] { dispatch(TIMER); }};
}

void kv_Timer::start() {
  m_timer.start();
  dispatch(START);
}

void kv_Timer::stop() {
  m_timer.stop();
  dispatch(STOP);
}

void kv_Timer::dispose() {
  // Stopped first, so that the timer isn't left running on a disposed notifier.
  m_timer.stop();
  Notifier::dispose();
}
