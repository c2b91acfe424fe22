/*
 * Counts the holds on each control and works out its two input flags from the counts. The first
 * hold saves the flags as they were, every hold or release computes them afresh, and the last
 * release restores them and drops the entry.
 */
#include "ui/core/input_hold.h"

#include <algorithm>
#include <vector>

#include "ui/core/control.h"

namespace {

struct Held {
  kv_Weak<kv_CoreControl> control;
  bool inputenable, inputchildren;  // before
  int holds = 0, wholeHolds = 0;
};
std::vector<Held>& all = *new std::vector<Held>;

void change(kv_CoreControl& control, kv_InputHold::Extent extent, int step) {
  std::erase_if(all, [](const Held& held) { return !held.control.lock(); });
  auto held = std::ranges::find_if(all, [&](const Held& each) { return each.control.refersTo(&control); });
  if (held == all.end()) held = all.insert(held, {&control, control.inputenable, control.inputchildren});
  held->holds += step;
  if (extent == kv_InputHold::WHOLE) held->wholeHolds += step;
  // Say both flags were on, and the control is held once by CHILDREN and once by WHOLE: both are
  // off. Releasing WHOLE turns inputenable on again, while inputchildren waits for the other.
  control.inputenable = held->inputenable && held->wholeHolds == 0;
  control.inputchildren = held->inputchildren && held->holds == 0;
  if (held->holds == 0) all.erase(held);
}

}  // namespace

bool kv_InputHold::covers(const kv_CoreControl& control) {
  return std::ranges::any_of(all, [&](const Held& held) {
    return held.control.refersTo(&control) && held.wholeHolds == 0 && held.inputchildren;
  });
}

kv_InputHold::kv_InputHold(kv_CoreControl& control, Extent extent) : m_control(&control), m_extent(extent) {
  change(control, extent, 1);
}

kv_InputHold& kv_InputHold::operator=(kv_InputHold&& other) noexcept {
  release();
  m_control = std::move(other.m_control);
  m_extent = other.m_extent;
  return *this;
}

void kv_InputHold::release() {
  // Emptied first, so a second release, or the destructor after one, does not count down twice.
  if (const auto control = std::exchange(m_control, {}).lock()) change(*control, m_extent, -1);
}
