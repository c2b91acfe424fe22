#include "base/event_dispatcher.h"

#include "base/event_helper.h"

void kv_EventDispatcher::wait(std::unique_ptr<Waiting> event) {
  Waiting* last = event.get();
  if (m_first) {
    m_last->next = std::move(event);
  } else {
    m_first = std::move(event);
    qd_EventHelper::DispatchEvent(0, {this, [this] { flush(); }});
  }
  m_last = last;
}

// What listeners raise meanwhile waits for a late call of its own. An error in one event does not lose the next.
void kv_EventDispatcher::flush() {
  auto event = std::move(m_first);
  while (event && !IsGone()) {
    try {
      event->deliver(m_listeners, *this);
    } catch (...) {
      qd_EventHelper::ReportCaught();
    }
    event = std::move(event->next);
  }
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
