/*
 * Moves bytes between the system's socket and two buffers, and only notes a lost connection while
 * receiving; flush() later turns that note into CLOSE.
 */
#include "protocol/sockets/byte_socket.h"

void kv_Socket::connect(const std::string& host, int port) {
  close();
  m_socket.connect(host, port, {this, [this](const platform::IoError& error) {
                                  m_connected = error.id == 0;
                                  m_connected ? dispatch(CONNECT) : dispatch(IO_ERROR, error);
                                }});
}

void kv_Socket::close() {
  m_socket.close();
  m_connected = m_ended = false;
  m_bytesReceived = 0;
  SendBuffer.bytes.clear();
  m_received.clear();
}

void kv_Socket::dispose() {
  close();
  Notifier::dispose();
}

int kv_Socket::SendFromBuffer() {
  const std::size_t taken = m_socket.send(SendBuffer.bytes);
  SendBuffer.bytes.erase(0, taken);
  return int(taken);
}

void kv_Socket::ReceiveToBuffer() {
  if (!m_connected) return;
  const std::size_t before = m_received.size();
  if (!m_socket.receive(m_received)) m_ended = true;
  // Bytes of an earlier round may still be in the buffer, so only its growth counts: 10 before and
  // 25 after add 15.
  m_bytesReceived += m_received.size() - before;
}

void kv_Socket::flush() {
  if (!m_ended) return;
  close();
  dispatch(CLOSE);
}
