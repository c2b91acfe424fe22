#pragma once

#include <algorithm>
#include <array>

#include "platform/display/display.h"

// What a mouse event and a touch event have in common.
struct kv_EMouseEventType {
  enum : int { NONE, BUTTON_UP, BUTTON_DOWN, MOVE, WHEEL, LEAVE_OUT };
};

// The input that arrives between two frames, in its order.
template <class Event>
class kv_InputQueue {
 public:
  static constexpr int MAX_BUFFER = 32;

  // A full queue loses what comes, but a release takes the place of a move. False: lost.
  bool push(const Event& event) {
    if (full() && !(event.m_eventType == kv_EMouseEventType::BUTTON_UP && dropMove())) return false;
    m_events[std::size_t(m_count++)] = event;
    return true;
  }
  int size() const { return m_count; }
  bool full() const { return m_count == MAX_BUFFER; }
  Event* last() { return m_count ? &m_events[std::size_t(m_count - 1)] : nullptr; }

  int begin() {
    m_cursor = 0;
    return m_count;
  }
  const Event* next() { return m_cursor < m_count ? &m_events[std::size_t(m_cursor++)] : nullptr; }
  void again() { --m_cursor; }                             // the next one is the last one anew
  const Event& first() const { return m_events.front(); }  // also after clear()
  void clear() { m_count = m_cursor = 0; }

 private:
  bool dropMove() {
    const auto end = m_events.begin() + m_count;
    const auto move =
        std::find_if(m_events.begin(), end, [](auto& e) { return e.m_eventType == kv_EMouseEventType::MOVE; });
    if (move == end) return false;
    std::move(move + 1, end, move);
    --m_count;
    return true;
  }

  std::array<Event, MAX_BUFFER> m_events{};
  int m_count = 0, m_cursor = 0;
};

// Whether a pointer aimed at this object is meant for the game: the input root or a container below it. Text fields are
// none, so they keep what is aimed at them.
inline bool kv_IsGameInput(const platform::DisplayContainer& root, const platform::DisplayObject* target) {
  return dynamic_cast<const platform::DisplayContainer*>(target) && root.contains(target);
}
