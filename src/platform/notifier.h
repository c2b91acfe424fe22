/*
 * Puts a typed face on kv_Listeners: the method to call is a template argument, and the payload
 * must fit its event type.
 */
#pragma once

#include "objects/listeners.h"

namespace platform {

// What the outside world tells: delivered at once, higher priority first.
class Notifier : public kv_IBase {
 public:
  template <auto Method, class T, class... P>
  void add(const kv_EventType<P...>& type, T* owner, int priority = 0) {
    m_listeners.add<Method>(type, owner, priority);
  }
  template <auto Method, class T>
  void remove(const kv_EventId& type, T* owner) {
    m_listeners.remove<Method>(type, owner);
  }
  bool has(const kv_EventId& type) const { return m_listeners.has(type); }

  // The payload's types are taken from the event type alone, so arguments are converted to them:
  // an int passes for a double.
  template <class... P>
  void dispatch(const kv_EventType<P...>& type, std::type_identity_t<P>... payload) {
    m_listeners.deliver(type, *this, std::tuple<P...>(std::move(payload)...));
  }

 private:
  kv_Listeners m_listeners;
};

}  // namespace platform
