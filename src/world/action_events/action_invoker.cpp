/*
 * Sums the shares reported for one key into a running progress and offers that total, not the
 * single share, to its events. A missile's share waits in a queue and joins the sum only when it
 * is released. Adding, reporting and finishing all go through deliver(), which handlers may enter
 * again.
 */
#include "world/action_events/action_invoker.h"

#include <limits>

#include "base/maths/math_helper.h"

void kv_ActionInvoker::AddEvent(kv_ActionEvent event) {
  constexpr std::size_t MOST_EVENTS = 2000;  // far more than an action has; each new one is offered to all that wait
  if (m_events.size() >= MOST_EVENTS) return;
  m_events.push_back(std::move(event));
  refresh(std::numeric_limits<int>::min());
}

void kv_ActionInvoker::InvokeEvent(double ratio, int priority, std::uint32_t filterId, bool forMissile) {
  if (forMissile) return m_reserved.push_back({ratio, priority, filterId});
  if (ratio > 0) m_progress += ratio;
  // Snaps rounding and caps overshoot: 0.7 and then 0.5 gives 1, not 1.2.
  if (m_progress >= 1 - qd_MathHelper::SCALAR_TOLERANCE) m_progress = 1;
  deliver(priority, filterId);
}

void kv_ActionInvoker::InvokeEventMissile() {
  if (m_reserved.empty()) return;
  const Share share = m_reserved.front();
  // Taken off before the report, so a handler that releases another gets the next share and not
  // this one again.
  m_reserved.pop_front();
  InvokeEvent(share.ratio, share.priority, share.filterId, false);
}

int kv_ActionInvoker::finish() {
  m_reserved.clear();
  m_progress = 1;
  return deliver(kv_ActionPriority::DISPLAY, 0);
}

int kv_ActionInvoker::deliver(int priority, std::uint32_t filterId) {
  if (m_progress == 0) return 0;
  int taken = 0;
  ++m_deliveries;
  for (kv_ActionEvent& event : m_events)
    if (event.nPriority >= priority) taken += event.invoke(m_progress, filterId);
  // Only the outermost delivery erases, since an inner one could remove the element on which an
  // outer loop stands.
  if (--m_deliveries == 0) m_events.remove_if([](const kv_ActionEvent& event) { return event.isDone(); });
  return taken;
}

kv_ActionBlackboard* kv_ActionInvoker::GetBlackboard(kv_BoardKey whose) {
  const auto board = std::ranges::find(m_boards, whose, &Board::whose);
  return board == m_boards.end() ? nullptr : &board->values;
}

kv_ActionBlackboard& kv_ActionInvoker::WriteBlackboard(kv_BoardKey whose) {
  if (kv_ActionBlackboard* board = GetBlackboard(whose)) return *board;
  return m_boards.emplace_back(Board{whose, {}}).values;
}
