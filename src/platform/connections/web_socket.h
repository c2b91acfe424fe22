#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "objects/call.h"
#include "platform/connections/socket.h"

namespace platform {

// Texts to and from a web server over one lasting connection. It moves in turns of the loop.
//   socket.onMessage = {this, [this](const std::string& text) { … }};
//   socket.open("wss://example.org:443/chat", "https://example.org", "chat");
class WebSocket {
 public:
  static constexpr std::size_t MAX_MESSAGE = 1 << 20;

  WebSocket();
  ~WebSocket();

  // Any of them may open, close or let go the socket. A close() of its own raises nothing.
  kv_Call<> onOpen, onClosed;  // an attempt that fails is closed, too
  kv_Call<const std::string&> onMessage;

  // Ends another. A line break in any of the three fails the attempt.
  void open(const std::string& url, const std::string& origin, const std::string& protocol);
  void close();
  bool isOpen() const;
  bool send(std::string_view text);  // false: it is not open

  std::string trustedFile;  // for tests: certificates in the place of the system's bundle

 private:
  struct Link;
  std::shared_ptr<Link> m_link;  // none: closed
};

}  // namespace platform
