#include "server/social/live_channel.h"

#include <openssl/evp.h>
#include <wslay/wslay.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "base/base64.h"
#include "game/social/crypto_helper.h"

namespace {

using Context = std::unique_ptr<wslay_event_context, decltype(&wslay_event_context_free)>;

std::string greetingFor(const std::string& request) {
  const std::string lead = "Sec-WebSocket-Key: ";
  const auto begin = request.find(lead);
  if (begin == request.npos) return "HTTP/1.1 400 Bad Request\r\n\r\n";
  const auto key = begin + lead.size();
  const std::string text =
      request.substr(key, request.find("\r\n", key) - key) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_Digest(text.data(), text.size(), digest, &size, EVP_sha1(), nullptr);
  return "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
         Base64::encode({reinterpret_cast<const char*>(digest), size}) + "\r\n\r\n";
}

}  // namespace

struct LiveChannel::Connection {
  Connection(TcpConnection made, LiveChannel& owner) : tcp(std::move(made)), channel(owner) {}

  bool poll() {
    const bool isConnected = tcp.receive(in, SIZE_MAX);
    const auto end = in.find("\r\n\r\n");
    if (!context && end != in.npos) greet(in.substr(0, end)), in.erase(0, end + 4);
    if (context && (wslay_event_recv(context.get()) != 0 || wslay_event_send(context.get()) != 0)) return false;
    return tcp.send(out, SIZE_MAX) && isConnected && !(context && wslay_event_get_close_sent(context.get()));
  }

  void greet(const std::string& request) {
    out += greetingFor(request);
    const wslay_event_callbacks callbacks = {receive, send, nullptr, nullptr, nullptr, nullptr, take};
    wslay_event_context_ptr made = nullptr;
    if (wslay_event_context_server_init(&made, &callbacks, this) == 0) context.reset(made);
  }

  // "api=/device/register&key=…" is all that a client sends, but for heartbeats.
  void take(const std::string& text) {
    const std::string lead = "api=/device/register&key=";
    if (text.starts_with(lead)) login = channel.m_find(text.substr(lead.size()));
  }

  void push(const nlohmann::json& message) {
    const std::string text = qd_CryptoHelper::EncryptRequestValue(login.commonKey, message);
    const wslay_event_msg frame = {WSLAY_TEXT_FRAME, reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
    wslay_event_queue_msg(context.get(), &frame);
  }

  static ssize_t receive(wslay_event_context_ptr context, std::uint8_t* buffer, std::size_t size, int, void* self) {
    std::string& in = static_cast<Connection*>(self)->in;
    if (in.empty()) return wslay_event_set_error(context, WSLAY_ERR_WOULDBLOCK), -1;
    size = std::min(size, in.size());
    std::copy_n(in.data(), size, buffer);
    in.erase(0, size);
    return ssize_t(size);
  }
  static ssize_t send(wslay_event_context_ptr, const std::uint8_t* data, std::size_t size, int, void* self) {
    static_cast<Connection*>(self)->out.append(reinterpret_cast<const char*>(data), size);
    return ssize_t(size);
  }
  static void take(wslay_event_context_ptr, const wslay_event_on_msg_recv_arg* message, void* self) {
    if (message->opcode == WSLAY_TEXT_FRAME)
      static_cast<Connection*>(self)->take({reinterpret_cast<const char*>(message->msg), message->msg_length});
  }

  TcpConnection tcp;
  LiveChannel& channel;
  Context context{nullptr, wslay_event_context_free};
  std::string in, out;
  Login login;
};

LiveChannel::LiveChannel(std::function<Login(const std::string&)> find) : m_find(std::move(find)) {}
LiveChannel::~LiveChannel() = default;

void LiveChannel::poll() {
  while (auto made = m_listener.accept())
    m_connections.push_back(std::make_unique<Connection>(std::move(*made), *this));
  std::erase_if(m_connections, [](const auto& connection) { return !connection->poll(); });
}

void LiveChannel::push(const std::string& user, const nlohmann::json& message) {
  for (const auto& connection : m_connections)
    if (connection->login.user == user) connection->push(message);
}

std::size_t LiveChannel::countOf(const std::string& user) const {
  return std::size_t(std::count_if(m_connections.begin(), m_connections.end(),
                                   [&](const auto& connection) { return connection->login.user == user; }));
}

void LiveChannel::dropAll() { m_connections.clear(); }
