#pragma once

#include <algorithm>
#include <functional>
#include <tuple>
#include <type_traits>
#include <vector>

#include "objects/blocks.h"
#include "objects/ref.h"

// An event is its declaration: one constant, with the types it carries, in the header of whoever raises it. Two
// constants are two events, whatever their texts.
//   inline const kv_EventType<int, int> LEVEL_UP{"levelup"};  // old level, new level
struct kv_EventId {
  const char* text;
};
template <class... Payload>
struct kv_EventType : kv_EventId {};

// What a listener may look at beside the payload. Valid during the call only.
struct kv_Event {
  const kv_EventId& type;
  kv_IBase& target;  // who raises it
  bool stopped = false;
  void StopPropagation() { stopped = true; }
};

// The listeners of one object. A listener is an owner and one of its member functions, so adding it twice adds it once;
// it is no longer called once its owner is gone. The function takes the payload, or the event and the payload, or
// nothing. A delivery calls those that were there when it began.
class kv_Listeners {
 public:
  kv_Listeners() = default;
  kv_Listeners(const kv_Listeners&) = delete;
  kv_Listeners& operator=(const kv_Listeners&) = delete;
  ~kv_Listeners() { clear(); }

  // Those of higher priority are called first, equal ones in the order in which they were added.
  template <auto Method, class T, class... P>
  void add(const kv_EventType<P...>& type, T* owner, int priority = 0) {
    insert({&type, owner, &key<Method>, &call<Method, T, P...>, priority});
  }
  template <auto Method, class T>
  void remove(const kv_EventId& type, T* owner) {
    remove(type, owner, &key<Method>);
  }
  void removeAll(const kv_EventId& type);
  void clear();
  bool has(const kv_EventId& type) const;

  template <class... P>
  void deliver(const kv_EventType<P...>& type, kv_IBase& target, const std::tuple<P...>& payload) {
    deliver(static_cast<const kv_EventId&>(type), target, &payload);
  }
  void deliver(const kv_EventId& type, kv_IBase& target, const void* payload);

 private:
  struct Listener {
    const kv_EventId* type;
    kv_Weak<kv_IBase> owner;
    const void* method;
    void (*call)(kv_IBase& owner, kv_Event& event, const void* payload);
    int priority;
    bool is(const kv_EventId& t, const kv_IBase* o, const void* m) const {
      return type == &t && method == m && owner.refersTo(o);
    }
  };
  using Listeners = std::vector<Listener, kv_Blocks::Allocator<Listener>>;
  struct List : kv_Blocks::Pooled {
    Listeners all;
    int holders = 1;
  };

  template <auto Method>
  static inline char key = 0;  // an address for each member function; not const, or a linker may merge them

  template <auto Method, class T, class... P>
  static void call(kv_IBase& owner, kv_Event& event, const void* payload) {
    auto run = [&](const P&... p) {
      auto& listener = static_cast<T&>(owner);
      if constexpr (std::is_invocable_v<decltype(Method), T&, const P&...>) std::invoke(Method, listener, p...);
      else if constexpr (std::is_invocable_v<decltype(Method), T&>) std::invoke(Method, listener);
      else std::invoke(Method, listener, event, p...);
    };
    std::apply(run, *static_cast<const std::tuple<P...>*>(payload));
  }

  void insert(Listener listener);
  void remove(const kv_EventId& type, const kv_IBase* owner, const void* method);
  Listeners& changeable();
  static void letGo(List* list);

  List* m_list = nullptr;  // replaced, not changed, while a delivery walks it
};
