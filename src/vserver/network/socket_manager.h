#pragma once

#include "protocol/sockets/virtual_socket.h"

// The server's end: hands the waiting requests to their handlers, and queues copies of what the server says.
class vs_VSocketManager final : public kv_CoreSocketManager {
 public:
  vs_VSocketManager(vs_SocketServer& socket, kv_CorePktTable& tableC2S, kv_CorePktTable& tableS2C)
      : kv_CoreSocketManager(tableC2S, tableS2C), m_socket(&socket) {}

  void Connect() {}
  void Close() override {}
  bool Connected() const override { return true; }

  // Gives the count of requests, with those that came meanwhile and those that have no handler. A handler's error is
  // reported, and the next request is served.
  std::uint32_t Flush() override;
  std::uint32_t sender() const { return m_sender; }  // of the request that is being served: see vs_Socket

  bool Send(kv_MessageRef notice) override { return m_socket->SendS2C(notice); }  // to all
  bool sendTo(std::uint32_t user, kv_MessageView answer) { return m_socket->SendS2C(answer, user); }

 private:
  kv_Ref<vs_SocketServer> m_socket;
  std::uint32_t m_sender = vs_Socket::FIRST_USER;
};
