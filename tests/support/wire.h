/*
 * Plays the server's side of the client's physical socket over a local TCP listener, so tests can
 * write raw bytes to the client and read what it sent. The destructor resets the network layer,
 * and connect may follow close for a new connection on the same port.
 */
#pragma once

#include "base/bytes.h"
#include "protocol/frame.h"
#include "protocol/network_util.h"
#include "server/tcp.h"
#include "support/turns.h"

template <class... Messages>
std::string framesOf(const Messages&... messages) {
  kv_ByteWriter out;
  (void(kv_AppendFrame(out, messages)), ...);
  return out.bytes;
}

// The far end of the switchboard's physical socket, as bare bytes.
class Wire {
 public:
  Wire() { connect(); }
  ~Wire() { kv_NetworkUtil::reset(); }

  int port() const { return m_listener.port(); }
  void connect() {
    kv_NetworkUtil::PhysicalSocket().Connect("127.0.0.1", port());
    accept();
  }
  void accept() {
    if (!turnsUntil([] { return kv_NetworkUtil::PhysicalSocket().Connected(); }))
      throw std::runtime_error("no connection");
    // The new connection takes the place of an earlier one.
    m_connection.emplace(m_listener.accept().value());
  }
  void close() { m_connection.reset(); }

  void write(std::string_view bytes) {
    m_unsent = bytes;
    if (!m_connection->send(m_unsent, SIZE_MAX) || !m_unsent.empty()) throw std::runtime_error("not written at once");
  }
  std::string read() {
    std::string bytes;
    // Starting at 1 against an empty string forces a first pass; the loop ends when a receive adds
    // nothing.
    for (std::size_t before = 1; before != bytes.size();) {
      before = bytes.size();
      std::ignore = m_connection->receive(bytes, SIZE_MAX);
    }
    return bytes;
  }

 private:
  std::string m_unsent;
  TcpListener m_listener;
  std::optional<TcpConnection> m_connection;
};
