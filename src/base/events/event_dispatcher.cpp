#include "base/events/event_dispatcher.h"

#include "base/events/event_helper.h"
#include "platform/clock.h"

// The late call that delivers what waits. If it is dropped instead, since the dispatcher has failed for now, the events
// go with it, and the next one asks for another.
struct kv_EventDispatcher::Flush {
  explicit Flush(kv_EventDispatcher* source) : source(source), alive(source) {}
  Flush(Flush&&) = default;
  ~Flush() {
    if (alive.refersTo(source)) source->drop();
  }
  void operator()() {
    alive = {};
    source->flush();
  }
  kv_EventDispatcher* source;
  kv_Weak<kv_EventDispatcher> alive;
};

void kv_EventDispatcher::wait(std::unique_ptr<Waiting> event) {
  Waiting* last = event.get();
  if (m_first) {
    m_last->next = std::move(event);
  } else {
    m_first = std::move(event);
    qd_EventHelper::DispatchEvent(0, {this, Flush(this)});
  }
  m_last = last;
}

// What listeners raise meanwhile waits for a late call of its own. An error in one event does not lose the next. Any
// number may come from a server: what takes longer than a flush of the late calls goes on in the next one.
void kv_EventDispatcher::flush() {
  constexpr int LONGEST_MS = 50;
  const std::int64_t start = platform::nowMs();
  Waiting* const last = m_last;
  auto event = std::move(m_first);
  for (; event && (IsGone() || platform::nowMs() - start < LONGEST_MS); event = std::move(event->next)) {
    if (IsGone()) continue;
    try {
      event->deliver(m_listeners, *this);
    } catch (...) {
      qd_EventHelper::ReportCaught();
    }
  }
  if (!event) return;
  last->next = std::move(m_first);
  if (!last->next) {
    m_last = last;
    qd_EventHelper::DispatchEvent(0, {this, Flush(this)});
  }
  m_first = std::move(event);
}

void kv_EventDispatcher::drop() {
  while (m_first) m_first = std::move(m_first->next);  // one by one: a long chain would end itself recursively
}

void kv_EventDispatcher::dispose() {
  drop();
  m_listeners.clear();
  kv_IBase::dispose();
}

kv_EventDispatcher::~kv_EventDispatcher() { drop(); }
