#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

#include "objects/blocks.h"
#include "objects/ref.h"

// A callback, a timer's or a late call: a function and the object it belongs to. This instead of std::function: once
// that is gone, calling does nothing. Copies share the function, and it stays whole while it runs, even if it replaces
// or clears the very callback that holds it.
//   button->onClick = {this, [this] { Buy(); }};
template <class... Args>
class kv_Call {
 public:
  kv_Call() = default;
  kv_Call(std::nullptr_t) {}
  template <class F>
  requires std::is_invocable_v<F&, Args...> kv_Call(F function) : m_held(new Holder<F>(std::move(function))) {}
  template <class T, class F>
  requires std::is_invocable_v<F&, Args...> kv_Call(T* owner, F function) : kv_Call(std::move(function)) {
    m_held->owner = owner;
    m_held->owned = true;
  }
  kv_Call(const kv_Call& other) : m_held(other.m_held) {
    if (m_held) ++m_held->count;
  }
  kv_Call(kv_Call&& other) noexcept : m_held(std::exchange(other.m_held, nullptr)) {}
  ~kv_Call() {
    if (m_held && --m_held->count == 0) delete m_held;
  }
  kv_Call& operator=(kv_Call other) noexcept {
    std::swap(m_held, other.m_held);
    return *this;
  }

  explicit operator bool() const { return m_held != nullptr; }
  void operator()(Args... args) const {
    if (!m_held) return;
    const kv_Call running = *this;
    const auto owner = m_held->owner.lock();
    if (owner || !m_held->owned) running.m_held->run(std::forward<Args>(args)...);
  }

 private:
  struct Held : kv_Blocks::Pooled {
    virtual ~Held() = default;
    virtual void run(Args... args) = 0;
    int count = 1;
    bool owned = false;
    kv_Weak<kv_IBase> owner;
  };
  template <class F>
  struct Holder final : Held {
    explicit Holder(F f) : function(std::move(f)) {}
    void run(Args... args) override { function(std::forward<Args>(args)...); }
    F function;
  };
  Held* m_held = nullptr;
};
