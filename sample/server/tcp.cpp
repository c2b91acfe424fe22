/*
 * Wraps non-blocking sockets that listen on the loopback address. The listener hands out
 * connections, which move bytes to and from the caller's strings and close their socket when
 * destroyed. Since no call waits, the caller has to come back for the rest.
 */
#include "server/tcp.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <system_error>

namespace {

constexpr int FLAGS = SOCK_NONBLOCK | SOCK_CLOEXEC, ON = 1;

// Reads errno, so it must directly follow the failed call. Both values leave the connection
// usable.
bool onlyBusy() { return errno == EAGAIN || errno == EINTR; }

}  // namespace

TcpConnection::~TcpConnection() {
  // A connection that was moved from holds -1 and closes nothing.
  if (m_socket >= 0) close(m_socket);
}

bool TcpConnection::receive(std::string& bytes, std::size_t most) {
  char piece[1 << 16];
  // One call brings at most 65536 bytes. A most of 0 would look like the peer's end, as recv then
  // returns 0.
  const ssize_t size = recv(m_socket, piece, std::min(most, sizeof piece), 0);
  if (size > 0) bytes.append(piece, std::size_t(size));
  return size > 0 || (size < 0 && onlyBusy());
}

bool TcpConnection::send(std::string& bytes, std::size_t most) {
  if (bytes.empty()) return true;
  // Without MSG_NOSIGNAL a write to a closed peer would raise SIGPIPE and by default end the
  // process. If 4 of 10 bytes are taken, 6 stay in the string for the next call.
  const ssize_t size = ::send(m_socket, bytes.data(), std::min(most, bytes.size()), MSG_NOSIGNAL);
  if (size > 0) bytes.erase(0, std::size_t(size));
  return size >= 0 || onlyBusy();
}

TcpListener::TcpListener(int port) : m_socket(socket(AF_INET, SOCK_STREAM | FLAGS, 0)) {
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
  auto* const general = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &ON, sizeof ON);  // for a restart on the same port
  // getsockname writes the bound port back into address, which is how a port of 0 turns into the
  // real one.
  if (bind(m_socket, general, size) || listen(m_socket, SOMAXCONN) || getsockname(m_socket, general, &size)) {
    // close may change errno, so it is saved first. The destructor does not run when the
    // constructor throws, hence the close here.
    const int error = errno;
    close(m_socket);
    throw std::system_error(error, std::generic_category(), "the game server cannot listen");
  }
  m_port = ntohs(address.sin_port);
}

TcpListener::~TcpListener() { close(m_socket); }

std::optional<TcpConnection> TcpListener::accept() {
  // Accepted sockets do not inherit the listener's flags on Linux, so they are given again.
  const int socket = accept4(m_socket, nullptr, nullptr, FLAGS);
  if (socket < 0) return std::nullopt;
  setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &ON, sizeof ON);
  return TcpConnection(socket);
}
