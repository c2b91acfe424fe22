#pragma once

#include <cstdint>
#include <optional>
#include <type_traits>
#include <vector>

#include "objects/call.h"
#include "protocol/net_packet.h"

// What happens when a message is sent or has come. It is made of a function that takes its own message, and after it,
// if it likes, how often the caller has called this hook, from 1 on. One that returns nothing says yes.
class kv_PktHook {
 public:
  kv_PktHook() = default;  // does nothing and says yes

  template <class T, class F>
  static kv_PktHook of(F function) {
    kv_PktHook hook;
    hook.m_call = [function = std::move(function)](void* body, std::uint32_t count, bool& yes) mutable {
      const auto run = [&] {
        if constexpr (std::is_invocable_v<F&, T&>) return function(*static_cast<T*>(body));
        else return function(*static_cast<T*>(body), count);
      };
      if constexpr (std::is_void_v<decltype(run())>) run();
      else yes = run();
    };
    return hook;
  }

  explicit operator bool() const { return bool(m_call); }

  // With a message of the number that it was registered for. It may replace itself while it runs.
  bool operator()(kv_MessageRef message, std::uint32_t count) const {
    bool yes = true;
    m_call(message.body(), count, yes);
    return yes;
  }

 private:
  kv_Call<void*, std::uint32_t, bool&> m_call;
};

// The messages of one direction by their numbers: for each a hook, and one message that is used again and again.
class kv_CorePktTable : public kv_IBase {
 public:
  explicit kv_CorePktTable(int size) : m_rows(std::size_t(size)) {}
  void dispose() override;

  // Registering again changes the hook and keeps the cached message.
  void Regist(const kv_MessageType& type, kv_PktHook hook = {});
  template <kv_Message T>
  void Regist() {
    Regist(kv_MessageTypeOf(T::ID));
  }
  template <kv_Message T, class F>
  void Regist(F hook) {
    Regist(kv_MessageTypeOf(T::ID), kv_PktHook::of<T>(std::move(hook)));
  }

  // Both take any number, and give null for one that is not registered. A registered one always has a hook, if only the
  // empty one.
  const kv_PktHook* Processor(int id) const;
  kv_NetPacket* Cached(int id);

  // It holds what its last user left there. Throws when the message is not registered.
  template <kv_Message T>
  T& Cached() {
    return *static_cast<T*>(cachedBody(T::ID));
  }

 private:
  struct Row {
    kv_NetPacket cached;
    kv_PktHook hook;
  };
  bool has(int id) const { return id >= 0 && std::size_t(id) < m_rows.size() && m_rows[std::size_t(id)]; }
  void* cachedBody(kv_MessageId id);

  std::vector<std::optional<Row>> m_rows;
};
