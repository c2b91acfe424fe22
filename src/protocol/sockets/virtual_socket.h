#pragma once

#include <deque>
#include <optional>

#include "protocol/sockets/socket_manager.h"

// The way to the virtual server: two queues of deep copies, oldest first. Nothing becomes bytes on it, so a member may
// hold more than the wire has room for. This is the client's end.
class vs_Socket : public kv_IBase {
 public:
  void dispose() override;

  bool SendC2S(kv_MessageView request) { return m_requests.emplace_back(request), true; }
  std::size_t AvailableS2C() const { return m_answers.size(); }
  std::optional<kv_NetPacket> ReadS2C() { return take(m_answers); }

 protected:
  static std::optional<kv_NetPacket> take(std::deque<kv_NetPacket>& queue);
  std::deque<kv_NetPacket> m_requests, m_answers;
};

// The same queues, with the virtual server's end.
class vs_SocketServer final : public vs_Socket {
 public:
  bool SendS2C(kv_MessageView answer) { return m_answers.emplace_back(answer), true; }
  std::size_t AvailableC2S() const { return m_requests.size(); }
  std::optional<kv_NetPacket> ReadC2S() { return take(m_requests); }
};

// Speaks to the virtual server with the hooks and locks of the physical socket. It is connected from the start and
// raises no events.
class kv_VSocketManager final : public kv_CoreSocketManager {
 public:
  kv_VSocketManager(kv_CorePktTable& tableC2S, kv_CorePktTable& tableS2C, vs_Socket& socket)
      : kv_CoreSocketManager(tableC2S, tableS2C), m_socket(&socket) {}
  void dispose() override;

  void Connect(vs_Socket& socket) { m_socket = &socket; }
  void Close() override { m_socket = nullptr; }
  bool Connected() const override { return bool(m_socket); }

  bool Send(kv_MessageRef request) override;
  std::uint32_t Flush() override;  // gives the count of answers

 private:
  int Process_Receiving();

  kv_Ref<vs_Socket> m_socket;
};
