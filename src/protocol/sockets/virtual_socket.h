#pragma once

#include <optional>
#include <vector>

#include "protocol/sockets/socket_manager.h"

class vs_Socket;

// A packet that was taken from a queue. It gives its memory back for the next one of its kind.
class vs_QueuedPacket final : public kv_NetPacket {
 public:
  vs_QueuedPacket(kv_NetPacket packet, std::uint32_t user, vs_Socket& home);
  vs_QueuedPacket(vs_QueuedPacket&&) noexcept = default;
  ~vs_QueuedPacket();

  const std::uint32_t user;  // who sent the request, or whom the answer is for

 private:
  kv_Ref<vs_Socket> m_home;
};

// The way to the virtual server: two queues of deep copies, oldest first. Nothing becomes bytes on it, so a member may
// hold more than the wire has room for, and nothing is allocated once they were as full. This is the client's end.
//
// A game server that hosts several users says who sent each request, and passes on each answer to its user.
class vs_Socket : public kv_IBase {
 public:
  static constexpr std::uint32_t FIRST_USER = 0, ALL_USERS = 0;

  void dispose() override;
  void clear();

  bool SendC2S(kv_MessageView request, std::uint32_t sender = FIRST_USER) { return put(m_requests, request, sender); }
  std::size_t AvailableS2C() const { return m_answers.size(); }
  std::optional<vs_QueuedPacket> ReadS2C() { return take(m_answers); }
  // Room for so many waiting answers of its kind, with lists as long as its own.
  void reserveS2C(kv_MessageView largest, std::size_t count);

 protected:
  struct Queue {
    std::size_t size() const { return packets.size() - taken; }
    std::vector<std::pair<kv_NetPacket, std::uint32_t>> packets;
    std::size_t taken = 0;
  };
  bool put(Queue& queue, kv_MessageView message, std::uint32_t user);
  std::optional<vs_QueuedPacket> take(Queue& queue);

  Queue m_requests, m_answers;

 private:
  friend class vs_QueuedPacket;
  std::vector<kv_NetPacket>& sparesOf(const kv_MessageType& type);

  std::array<std::vector<kv_NetPacket>, int(vs_C2S::MAX) + int(vs_S2C::MAX)> m_spares;
};

// The same queues, with the virtual server's end.
class vs_SocketServer final : public vs_Socket {
 public:
  bool SendS2C(kv_MessageView answer, std::uint32_t user = ALL_USERS) { return put(m_answers, answer, user); }
  std::size_t AvailableC2S() const { return m_requests.size(); }
  std::optional<vs_QueuedPacket> ReadC2S() { return take(m_requests); }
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

  static bool isAnswering();  // the hook that runs now hears the virtual server

 private:
  int Process_Receiving();

  kv_Ref<vs_Socket> m_socket;
};
