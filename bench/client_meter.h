#pragma once

#include <dlfcn.h>
#include <fmt/format.h>

#include <algorithm>
#include <ctime>
#include <vector>

#include "allocations.h"
#include "support/robot/robot.h"

// What frames of the real client cost: processor time of the thread that runs it, allocations, and calls that draw. The
// sample's servers live in the same thread, and are left out.

inline std::size_t drawCalls = 0;

// The driver's function of this name, with a count before it.
// NOLINTNEXTLINE(misc-definitions-in-headers)
extern "C" void glDrawElements(unsigned mode, int count, unsigned type, const void* indices) {
  using Function = void (*)(unsigned, int, unsigned, const void*);
  static const auto driver = reinterpret_cast<Function>(dlsym(RTLD_NEXT, "glDrawElements"));
  ++drawCalls;
  driver(mode, count, type, indices);
}

inline double clockMs(clockid_t clock) {
  timespec now;
  clock_gettime(clock, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}
inline double threadMs() { return clockMs(CLOCK_THREAD_CPUTIME_ID); }
inline double processMs() { return clockMs(CLOCK_PROCESS_CPUTIME_ID); }  // of all threads

class FrameMeter {
 public:
  static constexpr int FRAME_MS = 16;

  explicit FrameMeter(Robot& robot) : m_rig(robot.rig()) {
    for (auto& poll : m_rig.polls)
      poll = [this, served = poll] {
        const Cost before = now();
        served();
        const Cost after = now();
        m_others.ms += after.ms - before.ms;
        m_others.allocations += after.allocations - before.allocations;
      };
  }

  void frame(const std::function<void()>& first = [] {}) {  // which a tap in that frame would do
    const Cost before = ours();
    first();
    m_rig.step(FRAME_MS);
    const Cost after = ours();
    m_ms.push_back(after.ms - before.ms);
    m_allocations.push_back(double(after.allocations - before.allocations));
    m_drawCalls.push_back(double(after.drawCalls - before.drawCalls));
  }
  void frames(int count) {
    while (count-- > 0) frame();
  }
  double sinceLastCall() {  // the processor time, for a robot that steps by itself
    const double now = ours().ms;
    return now - std::exchange(m_lastCall, now);
  }
  void forget() { m_ms.clear(), m_drawCalls.clear(), m_allocations.clear(); }

  double othersMs() const { return m_others.ms; }
  static double quantile(std::vector<double> values, double share) {
    std::ranges::sort(values);
    return values.empty() ? 0 : values[std::size_t(double(values.size() - 1) * share)];
  }
  const std::vector<double>& ms() const { return m_ms; }
  const std::vector<double>& allocations() const { return m_allocations; }
  const std::vector<double>& drawCalls() const { return m_drawCalls; }

 private:
  struct Cost {
    double ms = 0;
    std::size_t allocations = 0, drawCalls = 0;
  };
  static Cost now() { return {threadMs(), ::allocations, ::drawCalls}; }
  Cost ours() const {
    Cost cost = now();
    return {cost.ms - m_others.ms, cost.allocations - m_others.allocations, cost.drawCalls};
  }

  ClientRig& m_rig;
  Cost m_others;
  double m_lastCall = 0;
  std::vector<double> m_ms, m_drawCalls, m_allocations;
};
