#include "platform/connections/web_socket_frames.h"

#include <openssl/evp.h>
#include <wslay/wslay.h>

#include <algorithm>
#include <new>

#include "platform/cipher.h"
#include "platform/connections/web_socket.h"

namespace platform {

namespace {

std::string base64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
  text.resize(std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                          reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()))));
  return text;
}

}  // namespace

std::string WebSocketFrames::newKey() { return base64(randomBytes(16)); }

std::string WebSocketFrames::acceptKeyOf(const std::string& key) {
  const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_Digest(text.data(), text.size(), digest, &size, EVP_sha1(), nullptr);
  return base64({reinterpret_cast<const char*>(digest), size});
}

struct WebSocketFrames::Callbacks {
  static ssize_t receive(wslay_event_context* context, std::uint8_t* buffer, std::size_t size, int, void* frames) {
    std::string& bytes = static_cast<WebSocketFrames*>(frames)->m_incoming;
    if (bytes.empty()) return wslay_event_set_error(context, WSLAY_ERR_WOULDBLOCK), -1;
    size = std::min(size, bytes.size());
    std::copy_n(bytes.data(), size, buffer);
    bytes.erase(0, size);
    return ssize_t(size);
  }
  static ssize_t send(wslay_event_context*, const std::uint8_t* data, std::size_t size, int, void* frames) {
    static_cast<WebSocketFrames*>(frames)->m_outgoing.append(reinterpret_cast<const char*>(data), size);
    return ssize_t(size);
  }
  static int fillMask(wslay_event_context*, std::uint8_t* buffer, std::size_t size, void*) {
    const std::string bytes = randomBytes(size);
    std::copy(bytes.begin(), bytes.end(), buffer);
    return 0;
  }
  static void keep(wslay_event_context*, const wslay_event_on_msg_recv_arg* message, void* frames) {
    if (message->opcode == WSLAY_TEXT_FRAME)
      static_cast<WebSocketFrames*>(frames)->messages.emplace_back(reinterpret_cast<const char*>(message->msg),
                                                                   message->msg_length);
  }
};

WebSocketFrames::WebSocketFrames(End end, std::string& incoming, std::string& outgoing)
    : m_incoming(incoming), m_outgoing(outgoing), m_context(nullptr, wslay_event_context_free) {
  const wslay_event_callbacks callbacks = {
      Callbacks::receive, Callbacks::send, Callbacks::fillMask, nullptr, nullptr, nullptr, Callbacks::keep};
  wslay_event_context* made = nullptr;
  if ((end == Client ? wslay_event_context_client_init : wslay_event_context_server_init)(&made, &callbacks, this) != 0)
    throw std::bad_alloc();
  m_context.reset(made);
  wslay_event_config_set_max_recv_msg_length(made, WebSocket::MAX_MESSAGE);
}

// It answers the peer's closing frame, and a broken one, with its own.
bool WebSocketFrames::turn() {
  const bool isReadable = wslay_event_recv(m_context.get()) == 0;
  return wslay_event_send(m_context.get()) == 0 && isReadable && !wslay_event_get_close_sent(m_context.get());
}

bool WebSocketFrames::send(std::string_view text) {
  const wslay_event_msg message = {WSLAY_TEXT_FRAME, reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
  return wslay_event_queue_msg(m_context.get(), &message) == 0;
}

void WebSocketFrames::close() {
  wslay_event_queue_close(m_context.get(), WSLAY_CODE_NORMAL_CLOSURE, nullptr, 0);
  wslay_event_send(m_context.get());
}

}  // namespace platform
