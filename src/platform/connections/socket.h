#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "objects/call.h"
#include "platform/io_error.h"

namespace platform {

// A TCP connection that never makes the main thread wait: it connects on a thread of its own, and is asked for its
// bytes from then on.
class Socket {
 public:
  enum Security { Plain, Tls };  // Tls: the peer must prove that it is the host

  Socket() = default;
  ~Socket() { close(); }
  Socket(const Socket&) = delete;
  Socket& operator=(const Socket&) = delete;

  // Closes what was there. Ends in exactly one call, in a later turn of the loop, with id 0 when it is connected; in
  // none when the socket is closed before. It gives up when a web request would, also later, on a peer that has
  // acknowledged nothing for that long.
  void connect(const std::string& host, int port, kv_Call<const IoError&> done, Security security = Plain);
  void close();

  std::string trustedFile;  // for tests: certificates in the place of the system's bundle

  bool connected() const;  // until it is closed, or receive() has met the end
  bool loopback() const;   // the peer is on this machine

  // How many of the bytes the system took; the caller begins with the others next time.
  std::size_t send(std::string_view bytes);
  // Appends what has arrived. False at the end of the connection, whatever ended it: these were its last bytes.
  [[nodiscard]] bool receive(std::string& bytes);

 private:
  struct Link;
  std::shared_ptr<Link> m_link;
  kv_Call<const IoError&> m_done;
};

}  // namespace platform
