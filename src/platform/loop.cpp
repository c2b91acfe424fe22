/*
 * Keeps the loop's data in one shared State: running timers, the frame handler, the window's hooks
 * and jobs from other threads. run() repeats turn(), which sleeps for as long as idleMs() finds
 * nothing due, then works through events, timers, jobs and the frame, with guarded() around what
 * it calls. The mutex covers the job list and the window pointer, which post() uses from other
 * threads. Due times are compared with nowMs(), which TestClock can replace.
 */
#include "platform/loop.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <condition_variable>
#include <ctime>
#include <mutex>
#include <optional>
#include <random>

#include "platform/clock.h"
#include "platform/real_work.h"
#include "platform/trace.h"

namespace platform {

struct Timers {
  // Runs the earliest timer due by that time and says whether there was one.
  static bool runNext(std::vector<Timer*>& running, std::int64_t until, std::uint64_t before) {
    Timer* next = nullptr;
    for (Timer* timer : running)
      if (timer->m_due <= until && timer->m_order < before && (!next || earlier(*timer, *next))) next = timer;
    if (!next) return false;
    ++next->m_count;
    const bool again = next->m_repeatCount == 0 || next->m_count < next->m_repeatCount;
    const auto call = next->onTimer;  // which may delete the timer
    // Counted from the time it was due, not from now, so that lateness does not add up. With a
    // delay of 100, due at 1000 and run at 1030, the next is due at 1100; run at 1250, that is
    // past, so it becomes 1350.
    const std::int64_t due = next->m_due + next->delayMs();
    next->stop();
    // Started again before the call, so that onTimer can stop or change its own timer.
    if (again) next->start(due > nowMs() ? due : nowMs() + next->delayMs());
    guarded([&] { call(); });
    return true;
  }
  static bool earlier(const Timer& a, const Timer& b) {
    return a.m_due != b.m_due ? a.m_due < b.m_due : a.m_order < b.m_order;
  }
  static std::int64_t due(const Timer& timer) { return timer.m_due; }
};

namespace {

struct State {
  std::vector<Timer*> timers;
  std::uint64_t order = 0;

  double perSecond = 0;
  double nextFrame = 0;
  kv_Call<> frame;

  kv_Call<std::exception_ptr> uncaught;
  kv_Ref<Notifier> application = kv_Make<Notifier>();
  const WindowEvents* window = nullptr;
  bool background = true, exiting = false;
  std::optional<bool> active;  // as last told
  int exitCode = 0;

  std::mutex mutex;
  std::condition_variable posted;
  std::vector<std::function<void()>> jobs;
};
// Never destroyed, so that static timers can still stop themselves while the program ends.
State& state = *new State;

std::atomic<std::int64_t> testTime = -1;
std::atomic<int> realWork[2];  // by kind
double (*dice)() = nullptr;

const auto programStart = std::chrono::steady_clock::now();

std::int64_t earliestTimer() {
  std::int64_t due = INT64_MAX;
  for (const Timer* timer : state.timers) due = std::min(due, Timers::due(*timer));
  return due;
}

// Until the window has told something, active is empty and this is false.
bool asleep() { return state.active == false && !state.background; }

// Timers that a timer starts wait for the next turn, so that one with no delay cannot hold the loop.
void runTimers(std::int64_t until) {
  const std::uint64_t before = state.order + 1;
  while (!asleep() && Timers::runNext(state.timers, until, before)) {
  }
}

void runPosted() {
  std::vector<std::function<void()>> jobs;
  {
    const std::lock_guard lock(state.mutex);
    // Taken out under the lock and run without it, so a job may post others; those wait for the
    // next turn.
    jobs.swap(state.jobs);
  }
  // Each job is moved out so that what it holds is freed right after it ran.
  for (auto& job : jobs) guarded(std::exchange(job, nullptr));
}

void runFrame() {
  if (!state.frame || asleep() || double(nowMs()) < state.nextFrame) return;
  const double period = 1000 / state.perSecond;
  // At 40 a second and due at 100, a frame run at 110 sets the next to 125; one run at 160 sets it
  // to 185.
  state.nextFrame += period;
  if (state.nextFrame < double(nowMs()))
    state.nextFrame = double(nowMs()) + period;  // missed frames are not made up for
  const auto frame = state.frame;
  guarded([&] { frame(); });
}

int idleMs(int maxWaitMs) {
  std::int64_t next = maxWaitMs;
  if (!asleep()) {
    const std::int64_t timer = earliestTimer();
    if (timer != INT64_MAX) next = std::min(next, timer - nowMs());
    // Rounded up, since waking at 33 for a frame due at 33.3 would find it not yet due.
    if (state.frame) next = std::min(next, std::int64_t(std::ceil(state.nextFrame)) - nowMs());
  }
  return int(std::max<std::int64_t>(next, 0));
}

void sleep(int ms) {
  std::unique_lock lock(state.mutex);
  if (!state.jobs.empty() || state.exiting) return;
  if (!state.window) {
    state.posted.wait_for(lock, std::chrono::milliseconds(ms), [] { return !state.jobs.empty(); });
    return;
  }
  // post() needs the mutex to wake the window, so it must not be held during the wait.
  lock.unlock();
  state.window->wait(ms);
}

}  // namespace

Timer::Timer(double delayMs, int repeatCount) : m_delay(delayMs), m_repeatCount(repeatCount) {}
Timer::~Timer() { stop(); }

std::int64_t Timer::delayMs() const {
  return m_delay > 0 ? std::int64_t(std::ceil(std::min(m_delay, 1e15))) : 0;  // 0, too, for not-a-number
}

void Timer::start() {
  if (!running()) start(nowMs() + delayMs());
}

void Timer::start(std::int64_t due) {
  m_due = due;
  // Decides between timers due at the same time, and tells runTimers() which ones were started
  // after it began.
  m_order = ++state.order;
  state.timers.push_back(this);
}

void Timer::stop() {
  if (!running()) return;
  m_due = -1;
  std::erase(state.timers, this);
}

void Timer::reset() {
  stop();
  m_count = 0;
}

// A running timer waits the whole new delay from now; its count stays.
void Timer::setDelay(double ms) {
  m_delay = ms;
  if (!running()) return;
  stop();
  start();
}

int run() {
  while (!state.exiting) turn(1000);
  guarded([] { state.application->dispatch(EXITING); });
  // Reset only now: listeners of EXITING still find isExiting() true, and run() can be called
  // again.
  state.exiting = false;
  return state.exitCode;
}

void turn(int maxWaitMs) {
  sleep(idleMs(maxWaitMs));
  if (state.window) guarded(state.window->deliver);  // what an error leaves behind comes in the next turn
  runTimers(nowMs());
  runPosted();
  runFrame();
}

void exit(int code) {
  state.exitCode = code;
  state.exiting = true;
}

bool isExiting() { return state.exiting; }

void post(std::function<void()> job) {
  const std::lock_guard lock(state.mutex);
  state.jobs.push_back(std::move(job));
  state.posted.notify_one();
  // Still under the lock, so that setWindowEvents() cannot change the pointer between the test and
  // the call.
  if (state.window) state.window->wake();
}

RealWork::RealWork(Kind kind) : m_kind(kind) { ++realWork[kind]; }
RealWork::~RealWork() { --realWork[m_kind]; }

// The counts first: work posts its result before it ends.
bool RealWork::isUnderWay(bool withNetwork) {
  if (realWork[WORKER] > 0 || (withNetwork && realWork[NETWORK] > 0)) return true;
  const std::lock_guard lock(state.mutex);
  return !state.jobs.empty();
}

void setFrame(double perSecond, kv_Call<> handler) {
  state.perSecond = perSecond;
  // No handler at a rate of 0 or less, so runFrame() never divides by it.
  state.frame = perSecond > 0 ? std::move(handler) : nullptr;
  state.nextFrame = double(nowMs());
}

void guarded(const std::function<void()>& job) {
  try {
    job();
  } catch (...) {
    const auto handler = state.uncaught;
    if (handler) handler(std::current_exception());
    else trace("[Uncaught error] and nobody handles it");
  }
}

void setUncaughtHandler(kv_Call<std::exception_ptr> handler) { state.uncaught = std::move(handler); }

Notifier& application() { return *state.application; }
void keepRunningInBackground(bool on) { state.background = on; }
void setActive(bool active) {
  // The first call always notifies, as the empty state equals neither value.
  if (std::exchange(state.active, active) == active) return;
  guarded([active] { state.application->dispatch(active ? ACTIVATE : DEACTIVATE); });
}

void setWindowEvents(const WindowEvents* events) {
  const std::lock_guard lock(state.mutex);
  state.window = events;
}

std::int64_t nowMs() {
  const std::int64_t test = testTime;
  if (test >= 0) return test;
  return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - programStart).count();
}

std::string dateText() {
  constexpr const char* days[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
  constexpr const char* months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  // An offset of -12600 seconds gives 210 minutes, printed as GMT-0330.
  const long minutes = std::abs(local.tm_gmtoff) / 60;
  char text[80];
  std::snprintf(text, sizeof text, "%s %s %d %02d:%02d:%02d GMT%c%02ld%02ld %04d", days[local.tm_wday],
                months[local.tm_mon], local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec,
                local.tm_gmtoff < 0 ? '-' : '+', minutes / 60, minutes % 60, local.tm_year + 1900);
  return text;
}

double random() {
  if (dice) return dice();
  static std::mt19937_64 engine(std::random_device{}());
  // The upper 53 bits, as many as a double holds exactly, give a number from 0 to just below 1.
  return double(engine() >> 11) * 0x1p-53;
}

void setRandom(double (*source)()) { dice = source; }

TestClock::TestClock(std::int64_t now) { set(now); }
TestClock::~TestClock() { testTime = -1; }
bool TestClock::exists() { return testTime >= 0; }
void TestClock::set(std::int64_t now) { testTime = now; }

void TestClock::advance(std::int64_t ms) {
  constexpr int MOST_TURNS = 100;  // of timers that start each other anew without delay, a millisecond
  const std::int64_t end = nowMs() + ms;
  // Time jumps from one due time to the next, so that a callback finds the clock at its own time
  // and not at the end. If timers are still due after 100 turns, time moves on by one millisecond,
  // or stops if the end is reached.
  while (earliestTimer() <= end) {
    testTime = std::max(earliestTimer(), nowMs());
    for (int turns = 0; earliestTimer() <= nowMs() && turns < MOST_TURNS; ++turns) runTimers(nowMs());
    if (earliestTimer() > nowMs()) continue;
    if (nowMs() == end) break;
    ++testTime;
  }
  testTime = end;
}

}  // namespace platform
