/*
 * Speaks web sockets with the clients of the social service and pushes encrypted messages to them.
 * A Connection first answers the HTTP greeting, then WebSocketFrames takes over the same in and
 * out buffers, and a registration message turns a session key into a Login through m_find. push()
 * picks connections by the user in that Login and encrypts with its key. Sockets are read and
 * written only in poll(), so it has to be called again and again.
 */
#include "server/social/live_channel.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <optional>

#include "game/social/dunnet/crypto_helper.h"
#include "platform/connections/web_socket_frames.h"

using platform::WebSocketFrames;

namespace {

std::string greetingFor(const std::string& request) {
  const std::string lead = "Sec-WebSocket-Key: ";
  const auto begin = request.find(lead);
  if (begin == request.npos) return "HTTP/1.1 400 Bad Request\r\n\r\n";
  const auto key = begin + lead.size();
  // The request comes without its closing blank line. If the key is in the last header, the find()
  // gives npos, and substr() then takes all that is left.
  return "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
         WebSocketFrames::acceptKeyOf(request.substr(key, request.find("\r\n", key) - key)) + "\r\n\r\n";
}

}  // namespace

struct LiveChannel::Connection {
  Connection(TcpConnection made, LiveChannel& owner) : tcp(std::move(made)), channel(owner) {}

  bool poll() {
    const bool isConnected = tcp.receive(in, SIZE_MAX);
    // Until the blank line has come, the partial greeting stays in the buffer for the next poll.
    if (const auto end = in.find("\r\n\r\n"); !frames && end != in.npos) {
      out += greetingFor(in.substr(0, end));
      // Only the greeting goes: what follows it may already be the first frame.
      in.erase(0, end + 4);
      // From here on frames works on in and out, so a Connection must not move. The list holds it
      // by pointer.
      frames.emplace(WebSocketFrames::Server, in, out);
    }
    const bool goesOn = !frames || frames->turn();
    if (frames)
      for (const std::string& text : std::exchange(frames->messages, {})) take(text);
    // Sending comes first in the condition, so a last answer still goes out when the connection is
    // about to be dropped.
    return tcp.send(out, SIZE_MAX) && isConnected && goesOn;
  }

  // "api=/device/register&key=…" is all that a client sends, but for heartbeats.
  void take(const std::string& text) {
    const std::string lead = "api=/device/register&key=";
    // An unknown key gives an empty Login, which leaves the connection unregistered.
    if (text.starts_with(lead)) login = channel.m_find(text.substr(lead.size()));
  }

  void push(const nlohmann::json& message) {
    // frames is set here, because a user gets into login only through take(), which runs after the
    // greeting.
    frames->send(qd_CryptoHelper::EncryptRequestValue(login.commonKey, message));
  }

  TcpConnection tcp;
  LiveChannel& channel;
  std::string in, out;
  std::optional<WebSocketFrames> frames;
  Login login;
};

LiveChannel::LiveChannel(std::function<Login(const std::string&)> find) : m_find(std::move(find)) {}
// Defined here because Connection is incomplete in the header.
LiveChannel::~LiveChannel() = default;

void LiveChannel::poll() {
  while (auto made = m_listener.accept())
    m_connections.push_back(std::make_unique<Connection>(std::move(*made), *this));
  // The predicate does the work: it polls each connection once, and those that return false are
  // erased.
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
