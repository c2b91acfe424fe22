/*
 * Moves bytes between a client's connection and the session's buffers. send() only adds a frame to
 * m_out, and nothing reaches the socket before write() runs; read() fills m_in. While Closing,
 * write() goes on until m_out is empty and then drops the session.
 */
#include "server/session.h"

#include "protocol/frame.h"
#include "server/game_server.h"

constexpr std::size_t MOST_WAITING = 1 << 20;  // bytes, in each direction

Account& Session::account() const {
  // Looked up by name each time, so no pointer is kept that a change to the accounts could
  // invalidate.
  Account* const account = m_server.world().find(m_account);
  if (!account) throw std::logic_error("this session has no account");
  return *account;
}

void Session::send(kv_MessageView message) {
  if (!open()) return;
  if (!kv_AppendFrame(m_out, message)) throw std::length_error(std::string(message.type().name) + " is too long");
  if (m_server.faults.sent) m_server.faults.sent(message);
}

void Session::read(std::size_t most) {
  if (m_state == Closing) m_in.clear();  // closing on unread bytes would reset the connection under our last words
  // A full m_in is not an error: the bytes stay with the connection until the buffer has been
  // worked off.
  if (m_in.size() < MOST_WAITING && !m_connection.receive(m_in, most)) m_peerEnded = true;
}

void Session::write(std::size_t most) {
  if (m_state == Gone) return;
  const bool broken = !m_connection.send(m_out.bytes, most);
  // A client that does not take its data is dropped once more than MOST_WAITING bytes wait for it.
  if (broken || m_out.bytes.size() > MOST_WAITING || (m_state == Closing && m_out.bytes.empty())) drop();
}
