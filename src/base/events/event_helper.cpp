/*
 * Keeps calls in a queue by due time and runs them in flushes, with one timer to wake it in
 * between. DispatchEvent appends and, if needed, brings the timer forward; ForceFlush sorts, then
 * advances `front` until a call isn't due yet, the time is used up or a pause begins. Entries
 * before `front` are spent and wait to be erased. All this lives in `state`, which reset replaces
 * as a whole.
 */
#include "base/events/event_helper.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

#include "base/debugger.h"
#include "platform/clock.h"
#include "platform/loop.h"

namespace qd_EventHelper {

namespace {

constexpr int TIMEOUT_TICK = 50;
constexpr double LONGEST = 1e15;
constexpr std::size_t USUAL_MOST_WAITING = 512;  // in a crowded fight, where every actor may change its state at once

struct Waiting {
  std::int64_t due;
  std::uint64_t order;  // calls due at the same time run in the order in which they came
  int handle;
  kv_Call<> call;
};

struct State {
  std::vector<Waiting> queue;
  std::size_t front = 0;
  bool unsorted = false;  // only a flush sorts, at its start: calls queued meanwhile stand behind the others
  std::uint64_t order = 0;
  int lastHandle = -1;
  bool pause = false;
  std::int64_t timerDue = 0;
  platform::Timer timer{0, 1};
};

State* newState() {
  State* state = new State;
  state->queue.reserve(USUAL_MOST_WAITING);
  state->timer.onTimer = ForceFlush;
  return state;
}
State* state = newState();

void arm(std::int64_t due) {
  state->timer.reset();
  state->timer.setDelay(double(due - platform::nowMs()));
  state->timer.start();
  state->timerDue = due;
}

void sort() {
  auto& queue = state->queue;
  queue.erase(queue.begin(), queue.begin() + std::ptrdiff_t(std::exchange(state->front, 0)));
  if (!std::exchange(state->unsorted, false)) return;
  std::ranges::sort(queue, {}, [](auto& w) { return std::pair(w.due, w.order); });
}

// Needs at least one waiting entry, since the result of the search is dereferenced.
std::int64_t earliest() {
  const auto waiting = state->queue.begin() + std::ptrdiff_t(state->front);
  return std::ranges::min_element(waiting, state->queue.end(), {}, &Waiting::due)->due;
}

}  // namespace

int DispatchEvent(double delayMs, kv_Call<> call) {
  if (!call) return -1;
  // Handles run from 0 to INT32_MAX - 1 and then start over, so -1 stays free for "none".
  state->lastHandle = (state->lastHandle + 1) % INT32_MAX;
  // Converting NaN or a value beyond the integer's range would be undefined.
  const double delay = std::isnan(delayMs) ? 0 : std::clamp(delayMs, -LONGEST, LONGEST);
  const std::int64_t due = platform::nowMs() + std::int64_t(delay);
  state->queue.push_back({due, ++state->order, state->lastHandle, std::move(call)});
  state->unsorted = true;
  if (!state->pause && (!state->timer.running() || due < state->timerDue)) arm(due);
  return state->lastHandle;
}

bool CancelEvent(int handle) {
  const auto waiting = state->queue.begin() + std::ptrdiff_t(state->front);
  const auto found = std::find_if(waiting, state->queue.end(), [&](auto& w) { return w.handle == handle && w.call; });
  if (handle < 0 || found == state->queue.end()) return false;
  found->call = nullptr;
  return true;
}

// Calls may queue, cancel, pause and flush.
void ForceFlush() {
  if (state->pause || state->front == state->queue.size()) return;
  sort();
  const std::int64_t start = platform::nowMs();
  while (state->front < state->queue.size()) {
    if (state->pause) return;
    Waiting& next = state->queue[state->front];
    // Calls queued during this flush stand unsorted behind: with `next` due at 500 and a new one
    // at 200, the timer must be set for 200.
    if (next.due > platform::nowMs()) return arm(earliest());
    // Taken out and passed over before it runs, as the call may queue, which can move the entries,
    // or flush, which would meet it again.
    const auto call = std::move(next.call);
    ++state->front;
    Run(call);
    if (platform::nowMs() - start >= TIMEOUT_TICK) return arm(platform::nowMs() + 1);
  }
  state->queue.clear();
  state->front = 0;
}

bool isPause() { return state->pause; }

void setPause(bool pause) {
  if (std::exchange(state->pause, pause) == pause) return;
  if (pause) state->timer.stop();
  else ForceFlush();
}

void ReportCaught() { kv_Debugger::FatalCaught(kv_BugReportCategory::Crash, "Exception! on kv_DoFunction.DoExecute"); }

void reset() {
  // Exchanged first, so whatever the destruction of the old calls sets off meets the new state.
  State* old = std::exchange(state, newState());
  delete old;
}

}  // namespace qd_EventHelper
