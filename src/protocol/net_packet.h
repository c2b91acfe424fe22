#pragma once

#include <string_view>
#include <type_traits>
#include <utility>

#include "protocol/message_type.h"

class kv_ByteWriter;

// Messages of any type. kv_MessageView and kv_MessageRef borrow one, for parameters: every message converts to them.
//   bool Send(kv_MessageRef message);
//   Send(CPacket_LOGOUT_REQ{});
// kv_NetPacket owns one, for queues and tables.

class kv_MessageView {
 public:
  template <kv_Message T>
  kv_MessageView(const T& message) : kv_MessageView(kv_MessageTypeOf(T::ID), &message) {}
  kv_MessageView(const kv_MessageType& type, const void* body) : m_type(&type), m_body(body) {}

  const kv_MessageType& type() const { return *m_type; }
  int GetID() const { return m_type->id.number; }
  const void* body() const { return m_body; }

  template <kv_Message T>
  const T* as() const {  // null when it is another message
    return m_type->id == T::ID ? static_cast<const T*>(m_body) : nullptr;
  }

  void Write(kv_ByteWriter& out) const;  // appends the body

 private:
  const kv_MessageType* m_type;
  const void* m_body;
};

// May change the message.
class kv_MessageRef : public kv_MessageView {
 public:
  template <class T>
  requires(kv_Message<std::remove_reference_t<T>> && !std::is_const_v<std::remove_reference_t<T>>)
      kv_MessageRef(T&& message)
      : kv_MessageView(message) {}
  kv_MessageRef(const kv_MessageType& type, void* body) : kv_MessageView(type, body) {}

  void* body() const { return const_cast<void*>(kv_MessageView::body()); }

  template <kv_Message T>
  T* as() const {
    return const_cast<T*>(kv_MessageView::as<T>());
  }

  // Overwrites every member, and leaves bytes behind the last one alone. False when the body is too short, or a count
  // in it cannot be true: the members are of no use then.
  [[nodiscard]] bool Read(std::string_view bytes) const;
};

// Copies are deep. One that was moved from may only be assigned to.
class kv_NetPacket {
 public:
  explicit kv_NetPacket(const kv_MessageType& type) : m_type(&type), m_body(type.make()) {}  // with its defaults
  explicit kv_NetPacket(kv_MessageView message) : kv_NetPacket(message.type()) { assign(message); }
  kv_NetPacket(const kv_NetPacket& other) : kv_NetPacket(other.view()) {}
  kv_NetPacket(kv_NetPacket&& other) noexcept : m_type(other.m_type), m_body(std::exchange(other.m_body, nullptr)) {}
  ~kv_NetPacket() { m_type->destroy(m_body); }

  kv_NetPacket& operator=(const kv_NetPacket& other) { return assign(other.view()), *this; }
  kv_NetPacket& operator=(kv_NetPacket&& other) noexcept {
    std::swap(m_type, other.m_type), std::swap(m_body, other.m_body);
    return *this;
  }
  // A message of the type that it holds goes into the memory that is there: so a queue can recycle its packets.
  void assign(kv_MessageView message);

  const kv_MessageType& type() const { return *m_type; }
  int GetID() const { return m_type->id.number; }

  kv_MessageView view() const { return {*m_type, m_body}; }
  kv_MessageRef ref() { return {*m_type, m_body}; }

  template <kv_Message T>
  const T* as() const {
    return view().as<T>();
  }
  template <kv_Message T>
  T* as() {
    return ref().as<T>();
  }

 private:
  const kv_MessageType* m_type;
  void* m_body;
};
