#pragma once

#include <array>

#include "base/events/event_dispatcher.h"
#include "platform/io_error.h"
#include "protocol/packet_table.h"

class kv_ISocketManager {
 public:
  virtual bool Send(kv_MessageRef message) = 0;  // false: it was refused, and nothing is tried again
  virtual std::uint32_t Flush() = 0;

 protected:
  ~kv_ISocketManager() = default;
};

// One end of a way between client and server, on the two tables of a registry. Its events are delivered at once.
// A hook may send, close, connect and switch the current socket; a Flush() inside a hook does nothing.
class kv_CoreSocketManager : public kv_EventDispatcher, public kv_ISocketManager {
 public:
  static inline const kv_EventType<> CONNECT{"connect"}, CLOSE{"close"};
  static inline const kv_EventType<platform::IoError> IO_ERROR{"io_error"};

  kv_CoreSocketManager(kv_CorePktTable& tableC2S, kv_CorePktTable& tableS2C)
      : m_tableC2S(&tableC2S), m_tableS2C(&tableS2C) {}
  void dispose() override;

  kv_CorePktTable& TableC2S() const { return *m_tableC2S; }
  kv_CorePktTable& TableS2C() const { return *m_tableS2C; }

  std::uint32_t Flush() override = 0;
  virtual void Close() = 0;
  virtual bool Connected() const = 0;
  virtual bool needsNetwork() const { return false; }  // the other end is on another machine

 protected:
  template <class... P>
  void _Notify(const kv_EventType<P...>& type, std::type_identity_t<P>... payload) {
    dispatchEventNow(type, std::move(payload)...);
  }

  // Counts the message and runs its hook in the table of its direction. False when it is not registered there.
  bool callHook(kv_MessageRef message);
  static bool insideHook();

  // The client's end: a request must get past its lock and its hook; an answer ends a lock and goes to its hook,
  // whose errors are reported.
  bool maySend(kv_MessageRef request);
  bool Receive(kv_MessageRef answer);

 private:
  kv_Ref<kv_CorePktTable> m_tableC2S, m_tableS2C;
  std::array<std::uint32_t, vs_C2S::MAX> m_counterC2S{};
  std::array<std::uint32_t, vs_S2C::MAX> m_counterS2C{};
};
