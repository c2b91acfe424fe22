/*
 * Speaks the game's protocol over a plain socket. Received bytes gather until whole frames can be
 * cut from them, and the messages queue in order of arrival until take or takeAll removes them.
 * Waits go through the sample server.
 */
#include "support/peer.h"

#include <gtest/gtest.h>

#include "protocol/frame.h"
#include "protocol/messages/login_messages.h"

Peer::Peer(SampleServer& server) : m_server(server) {
  m_socket.connect("127.0.0.1", server.port(), nullptr);
  EXPECT_TRUE(server.waitUntil([this] { return m_socket.connected(); }));
}

Peer::Peer(SampleServer& server, const std::string& name) : Peer(server) {
  ask<CPacket_VERSION_RES>(CPacket_VERSION_REQ{PacketData::C2S, PacketData::S2C, PacketData::VERSION});
  EXPECT_EQ(ask<CPacket_LOGIN_CHECK_RES>(CPacket_LOGIN_CHECK_REQ{server->openSession(name)}).m_sErrorCode, 0) << name;
}

// Logs in under the name that add returns, not the one asked for.
Peer::Peer(SampleServer& server, const std::string& name, const std::string& start)
    : Peer(server, server.add(name, start).m_strName) {}

void Peer::send(kv_MessageView request) {
  kv_ByteWriter frame;
  EXPECT_TRUE(kv_AppendFrame(frame, request));
  sendBytes(frame.bytes);
}

void Peer::sendBytes(std::string_view bytes) { m_socket.send(bytes); }

void Peer::read() {
  std::ignore = m_socket.receive(m_bytes);
  std::string_view rest = m_bytes;
  for (kv_Frame frame; (frame = kv_TakeFrame(rest)).state == kv_Frame::Whole;) {
    kv_NetPacket& message = m_messages.emplace_back(kv_MessageTypeOf(toClient(frame.number)));
    EXPECT_TRUE(message.ref().Read(frame.body)) << message.type().name;
  }
  // Keeps the start of a frame whose end is still to come: with 100 bytes gathered and 30 left in
  // rest, the first 70 go.
  m_bytes.erase(0, m_bytes.size() - rest.size());
}

kv_NetPacket Peer::take(kv_MessageId id) {
  const auto find = [&] { return std::ranges::find(m_messages, id, [](auto& message) { return message.type().id; }); };
  // A lost connection ends the wait too, but a message read just before still counts.
  m_server.waitUntil([&] { return read(), find() != m_messages.end() || !m_socket.connected(); });
  const auto found = find();
  if (found == m_messages.end()) throw std::runtime_error(std::string(kv_MessageTypeOf(id).name) + " has not come");
  // Copied before the erase, which destroys the original.
  kv_NetPacket message = *found;
  m_messages.erase(found);
  return message;
}

std::vector<kv_NetPacket> Peer::takeAll() {
  read();
  std::vector<kv_NetPacket> all(std::make_move_iterator(m_messages.begin()), std::make_move_iterator(m_messages.end()));
  m_messages.clear();
  return all;
}

bool Peer::awaitClose() {
  return m_server.waitUntil([this] { return read(), !m_socket.connected(); });
}
