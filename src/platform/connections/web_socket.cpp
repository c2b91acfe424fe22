#include "platform/connections/web_socket.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "platform/clock.h"
#include "platform/connections/http.h"
#include "platform/connections/web_socket_frames.h"
#include "platform/loop.h"

namespace platform {

namespace {

constexpr int POLL_MS = 20;
constexpr std::size_t MAX_HEADERS = 1 << 14;

struct Address {
  std::string host, path;
  int port = 0;
  Socket::Security security = Socket::Plain;
};

// "ws://host:port/path"; nothing for anything else.
std::optional<Address> parse(std::string_view url) {
  Address address;
  if (url.starts_with("wss://")) address.security = Socket::Tls;
  else if (!url.starts_with("ws://")) return std::nullopt;
  url.remove_prefix(url.find("//") + 2);
  const auto slash = std::min(url.find('/'), url.size()), colon = url.substr(0, slash).rfind(':');
  if (colon == url.npos) return std::nullopt;
  const std::string_view port = url.substr(colon + 1, slash - colon - 1);
  const auto [end, error] = std::from_chars(port.data(), port.data() + port.size(), address.port);
  if (error != std::errc() || end != port.data() + port.size()) return std::nullopt;
  address.host = url.substr(0, colon);
  address.path = slash == url.size() ? "/" : std::string(url.substr(slash));
  return address;
}

// Of an HTTP answer, whatever the case of its names. Empty without one.
std::string headerOf(std::string_view headers, std::string_view name) {
  const auto small = [](char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; };
  for (std::size_t begin = headers.find("\r\n"); begin != headers.npos; begin = headers.find("\r\n", begin)) {
    begin += 2;
    const std::string_view line = headers.substr(begin, headers.find("\r\n", begin) - begin);
    const auto colon = line.find(':');
    if (colon != name.size() ||
        !std::equal(name.begin(), name.end(), line.begin(), [&](char a, char b) { return small(a) == small(b); }))
      continue;
    const auto value = line.find_first_not_of(" \t", colon + 1);
    return value == line.npos ? "" : std::string(line.substr(value, line.find_last_not_of(" \t") + 1 - value));
  }
  return "";
}

}  // namespace

struct WebSocket::Link {
  void greet(const Address& address, const std::string& origin, const std::string& protocol);
  bool takeGreeting();
  bool poll();  // false: it is over
  void sendAll() { outgoing.erase(0, socket.send(outgoing)); }

  Socket socket;
  std::string key, incoming, outgoing;
  std::optional<WebSocketFrames> frames;  // once it is open
  Timer timer{POLL_MS};
  std::int64_t greetedAt = 0;
};

WebSocket::WebSocket() = default;
WebSocket::~WebSocket() = default;

void WebSocket::close() {
  const auto link = std::move(m_link);
  if (!link || !link->frames) return;
  link->frames->close();
  link->sendAll();
}

bool WebSocket::isOpen() const { return m_link && m_link->frames; }

bool WebSocket::send(std::string_view text) { return isOpen() && m_link->frames->send(text); }

void WebSocket::open(const std::string& url, const std::string& origin, const std::string& protocol) {
  close();
  const auto link = m_link = std::make_shared<Link>();
  const std::weak_ptr<Link> watched = link;
  const auto end = [this] {
    m_link.reset();
    onClosed();
  };
  const bool breaksLine = (url + origin + protocol).find_first_of("\r\n") != url.npos;
  const auto address = breaksLine ? std::nullopt : parse(url);
  if (!address)
    return post([watched, end] {  // as every other failure, in a later turn
      if (!watched.expired()) end();
    });

  link->socket.trustedFile = trustedFile;
  const auto connected = [this, address = *address, origin, protocol, end](const IoError& error) {
    error.id == 0 ? m_link->greet(address, origin, protocol) : end();
  };
  link->timer.onTimer = [this, watched, end] {
    const auto held = watched.lock();
    const auto isOurs = [&held] { return held.use_count() > 1; };  // else it was closed, or this object is gone
    const bool wasOpen = held->frames.has_value(), goesOn = held->poll();
    if (!wasOpen && held->frames) onOpen();
    if (held->frames)
      for (const std::string& message : std::exchange(held->frames->messages, {}))
        if (isOurs()) onMessage(message);
    if (!goesOn && isOurs()) end();
  };
  link->socket.connect(address->host, address->port, connected, address->security);
}

// --- The link ---

void WebSocket::Link::greet(const Address& address, const std::string& origin, const std::string& protocol) {
  key = WebSocketFrames::newKey();
  outgoing = "GET " + address.path + " HTTP/1.1\r\nHost: " + address.host + ':' + std::to_string(address.port) +
             "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Key: " + key +
             "\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Protocol: " + protocol + "\r\nOrigin: " + origin +
             "\r\n\r\n";
  greetedAt = nowMs();
  timer.start();
}

bool WebSocket::Link::poll() {
  const bool isConnected = socket.receive(incoming);
  if (!frames && !takeGreeting()) return false;
  const bool goesOn = !frames || frames->turn();
  sendAll();
  return goesOn && isConnected;
}

// What follows the headers is the first frame's.
bool WebSocket::Link::takeGreeting() {
  const auto end = incoming.find("\r\n\r\n");
  if (end == incoming.npos)
    return incoming.size() < MAX_HEADERS && nowMs() - greetedAt < httpSettings().connectSeconds * 1000;
  const std::string headers = incoming.substr(0, end);
  incoming.erase(0, end + 4);
  if (!headers.starts_with("HTTP/1.1 101") ||
      headerOf(headers, "sec-websocket-accept") != WebSocketFrames::acceptKeyOf(key))
    return false;
  frames.emplace(WebSocketFrames::Client, incoming, outgoing);
  return true;
}

}  // namespace platform
