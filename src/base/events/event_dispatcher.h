#pragma once

#include <cstdlib>
#include <memory>

#include "objects/blocks.h"
#include "objects/listeners.h"

// Base of everything that raises events. The usual form, dispatchEventWith, delivers at the next flush of the late
// calls, in the order of raising, to those who listen then; an event that nobody listens to when it is raised is
// dropped.
class kv_EventDispatcher : public kv_IBase {
 public:
  // The method takes the payload, or the event and the payload, or nothing.
  template <auto Method, class T, class... P>
  void addEventListener(const kv_EventType<P...>& type, T* owner) {
    m_listeners.add<Method>(type, owner);
  }
  template <auto Method, class T>
  void removeEventListener(const kv_EventId& type, T* owner) {
    m_listeners.remove<Method>(type, owner);
  }
  void removeEventListenerAll(const kv_EventId& type) { m_listeners.removeAll(type); }
  void removeEventListenerAll() { m_listeners.clear(); }
  bool hasEventListener(const kv_EventId& type) const { return m_listeners.has(type); }

  template <class... P>
  void dispatchEventWith(const kv_EventType<P...>& type, std::type_identity_t<P>... payload) {
    if (hasEventListener(type))
      wait(std::make_unique<WaitingWith<P...>>(type, std::tuple<P...>(std::move(payload)...)));
  }
  template <class... P>
  void dispatchEventNow(const kv_EventType<P...>& type, std::type_identity_t<P>... payload) {
    m_listeners.deliver(type, *this, std::tuple<P...>(std::move(payload)...));
  }

  void dispose() override;

  void setErrorTag(int id) { SetVitalTag(-std::abs(id)); }

 protected:
  ~kv_EventDispatcher() override;

 private:
  struct Waiting : kv_Blocks::Pooled {
    virtual ~Waiting() = default;
    virtual void deliver(kv_Listeners& listeners, kv_IBase& target) = 0;
    std::unique_ptr<Waiting> next;
  };
  template <class... P>
  struct WaitingWith final : Waiting {
    WaitingWith(const kv_EventType<P...>& type, std::tuple<P...> payload) : type(type), payload(std::move(payload)) {}
    void deliver(kv_Listeners& listeners, kv_IBase& target) override { listeners.deliver(type, target, payload); }
    const kv_EventType<P...>& type;
    std::tuple<P...> payload;
  };

  struct Flush;
  void wait(std::unique_ptr<Waiting> event);
  void flush();
  void drop();

  kv_Listeners m_listeners;
  std::unique_ptr<Waiting> m_first;
  Waiting* m_last = nullptr;
};
