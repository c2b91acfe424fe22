#pragma once

#include <stdexcept>
#include <type_traits>
#include <utility>

#include "objects/object.h"

// The counted object behind a pointer, which may be one to an interface.
template <class T>
kv_IBase* kv_BaseOf(T* object) {
  if constexpr (std::is_base_of_v<kv_IBase, T>) return object;
  else return dynamic_cast<kv_IBase*>(object);
}

// Owns a share of an object, also through an interface. A forward declaration is enough to hold one.
// Following an empty one throws: the deferred call around it logs the error and the client goes on,
// where a plain pointer would crash it.
template <class T>
class kv_Ref {
 public:
  kv_Ref() = default;
  kv_Ref(std::nullptr_t) {}
  kv_Ref(T* object) : m_object(object), m_base(object ? kv_BaseOf(object) : nullptr) { retain(); }
  kv_Ref(const kv_Ref& other) : m_object(other.m_object), m_base(other.m_base) { retain(); }
  kv_Ref(kv_Ref&& other) noexcept
      : m_object(std::exchange(other.m_object, nullptr)), m_base(std::exchange(other.m_base, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> kv_Ref(const kv_Ref<U>& other)
      : m_object(other.m_object), m_base(other.m_base) {
    retain();
  }
  ~kv_Ref() {
    if (m_base) m_base->release();
  }
  kv_Ref& operator=(kv_Ref other) noexcept {
    std::swap(m_object, other.m_object);
    std::swap(m_base, other.m_base);
    return *this;
  }

  T* get() const { return m_object; }
  T& operator*() const { return *checked(); }
  T* operator->() const { return checked(); }
  explicit operator bool() const { return m_object != nullptr; }
  bool operator==(const kv_Ref& other) const { return m_object == other.m_object; }

 private:
  template <class U>
  friend class kv_Ref;
  template <class U, class... Args>
  friend kv_Ref<U> kv_Make(Args&&... args);
  void retain() {
    if (m_base) m_base->retain();
  }
  T* checked() const {
    if (!m_object) throw std::logic_error("null reference");
    return m_object;
  }
  T* m_object = nullptr;
  kv_IBase* m_base = nullptr;
};

template <class T, class... Args>
kv_Ref<T> kv_Make(Args&&... args) {
  kv_Ref<T> made;
  made.m_base = made.m_object = new T(std::forward<Args>(args)...);
  return made;
}

// Refers to an object that somebody else disposes: a target, a screen, the owner of a late call.
template <class T>
class kv_Weak {
 public:
  kv_Weak() = default;
  kv_Weak(T* object) : m_watch(object ? kv_BaseOf(object)->watch() : nullptr) {}
  kv_Weak(const kv_Weak& other) : m_watch(other.m_watch) {
    if (m_watch) ++m_watch->count;
  }
  kv_Weak(kv_Weak&& other) noexcept : m_watch(std::exchange(other.m_watch, nullptr)) {}
  ~kv_Weak() {
    if (m_watch) kv_IBase::unwatch(m_watch);
  }
  kv_Weak& operator=(kv_Weak other) noexcept {
    std::swap(m_watch, other.m_watch);
    return *this;
  }

  // The object while it lives and has neither failed nor been disposed, else nothing.
  kv_Ref<T> lock() const {
    if (!m_watch || !m_watch->object || m_watch->object->IsGone()) return nullptr;
    if constexpr (std::is_base_of_v<kv_IBase, T>) return static_cast<T*>(m_watch->object);
    else return dynamic_cast<T*>(m_watch->object);
  }
  bool refersTo(const kv_IBase* object) const { return m_watch && object && m_watch->object == object; }

 private:
  kv_IBase::Watch* m_watch = nullptr;
};
