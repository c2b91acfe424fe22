/*
 * Speaks the client side of the WebSocket protocol over a plain or TLS socket. open() parses the
 * address and connects, then an HTTP upgrade request goes out, and once the answer proves valid,
 * wslay turns bytes into messages and back. One timer drives all of it after the connection is
 * made: each tick reads the socket into one string, lets wslay work on it, and sends what has
 * gathered in another. All state of a connection sits in a Link, and dropping m_link is what ends
 * it, so callbacks check that it is still held before they touch the WebSocket.
 */
#include "platform/web_socket.h"

#include <openssl/evp.h>
#include <wslay/wslay.h>

#include <algorithm>
#include <charconv>
#include <optional>
#include <vector>

#include "platform/cipher.h"
#include "platform/clock.h"
#include "platform/http.h"
#include "platform/loop.h"

namespace platform {

namespace {

// A message queued by send() waits for the next tick, so this bounds the usual delay.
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
  // Without a slash the host and port reach to the end. The colon is sought only before the slash,
  // so one in the path does not count.
  const auto slash = std::min(url.find('/'), url.size()), colon = url.substr(0, slash).rfind(':');
  if (colon == url.npos) return std::nullopt;
  const std::string_view port = url.substr(colon + 1, slash - colon - 1);
  const auto [end, error] = std::from_chars(port.data(), port.data() + port.size(), address.port);
  if (error != std::errc() || end != port.data() + port.size()) return std::nullopt;
  address.host = url.substr(0, colon);
  address.path = slash == url.size() ? "/" : std::string(url.substr(slash));
  return address;
}

std::string base64(std::string_view bytes) {
  // Four letters for every three bytes begun, and one more for the zero that EVP_EncodeBlock
  // appends: 16 bytes need 24 + 1. The resize then cuts the zero off.
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
  text.resize(std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                          reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()))));
  return text;
}

// The answer that the protocol demands for a key: SHA-1 over the key's base64 text, not its raw
// bytes, followed by a fixed GUID.
std::string acceptKeyOf(const std::string& key) {
  const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_Digest(text.data(), text.size(), digest, &size, EVP_sha1(), nullptr);
  return base64({reinterpret_cast<const char*>(digest), size});
}

// Of an HTTP answer, whatever the case of its names. Empty without one.
std::string headerOf(std::string_view headers, std::string_view name) {
  const auto small = [](char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; };
  // Starting at the first line break skips the status line.
  for (std::size_t begin = headers.find("\r\n"); begin != headers.npos; begin = headers.find("\r\n", begin)) {
    begin += 2;
    // The last line has no break after it; the huge length that results is cut by substr().
    const std::string_view line = headers.substr(begin, headers.find("\r\n", begin) - begin);
    const auto colon = line.find(':');
    // Equal lengths are checked first, since std::equal reads as many letters of the line as the
    // name has.
    if (colon != name.size() ||
        !std::equal(name.begin(), name.end(), line.begin(), [&](char a, char b) { return small(a) == small(b); }))
      continue;
    const auto value = line.find_first_not_of(" \t", colon + 1);
    return value == line.npos ? "" : std::string(line.substr(value, line.find_last_not_of(" \t") + 1 - value));
  }
  return "";
}

}  // namespace

// One connection from the attempt to its end. wslay keeps a bare pointer to it, so it must stay at
// its address.
struct WebSocket::Link {
  enum State { Connecting, Greeting, Open };
  using Context = std::unique_ptr<wslay_event_context, decltype(&wslay_event_context_free)>;

  Link() : context(nullptr, wslay_event_context_free), timer(POLL_MS) {}

  void greet(const Address& address, const std::string& origin, const std::string& protocol);
  bool takeGreeting();
  bool poll();  // false: it is over
  bool sendAll();

  static ssize_t receive(wslay_event_context_ptr context, std::uint8_t* buffer, std::size_t size, int, void* link);
  static ssize_t send(wslay_event_context_ptr context, const std::uint8_t* data, std::size_t size, int, void* link);
  static int fillMask(wslay_event_context_ptr, std::uint8_t* buffer, std::size_t size, void*);
  static void keep(wslay_event_context_ptr, const wslay_event_on_msg_recv_arg* message, void* link);

  State state = Connecting;
  Socket socket;
  // The key is kept to check the answer against; the other two hold bytes that wslay or the socket
  // has not taken yet.
  std::string key, incoming, outgoing;
  std::vector<std::string> messages;  // they are told when the frames have been read: whoever hears may end the link
  Context context;
  Timer timer;
  std::int64_t greetedAt = 0;
};

WebSocket::WebSocket() = default;
WebSocket::~WebSocket() = default;

// Does not call onClosed(). m_link is emptied first, so isOpen() is false at once, and the close
// frame is pushed out here because no later tick will do it.
void WebSocket::close() {
  const auto link = std::move(m_link);
  if (!link || link->state != Link::Open) return;
  wslay_event_queue_close(link->context.get(), WSLAY_CODE_NORMAL_CLOSURE, nullptr, 0);
  link->sendAll();
}

bool WebSocket::isOpen() const { return m_link && m_link->state == Link::Open; }

// True means queued, not sent. wslay copies the text, so it need not outlive the call.
bool WebSocket::send(std::string_view text) {
  if (!isOpen()) return false;
  const wslay_event_msg message = {WSLAY_TEXT_FRAME, reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
  return wslay_event_queue_msg(m_link->context.get(), &message) == 0;
}

void WebSocket::open(const std::string& url, const std::string& origin, const std::string& protocol) {
  close();
  const auto link = m_link = std::make_shared<Link>();
  // Weak, because the link owns the timer whose handler holds this; a strong one would keep the
  // link alive for good.
  const std::weak_ptr<Link> watched = link;
  // The link goes before the listener is told, so that onClosed() may call open() again.
  const auto end = [this] {
    m_link.reset();
    onClosed();
  };
  const auto address = parse(url);
  if (!address)
    return post([watched, end] {  // as every other failure, in a later turn
      if (!watched.expired()) end();
    });

  link->socket.trustedFile = trustedFile;
  const auto connected = [this, address = *address, origin, protocol, end](const IoError& error) {
    error.id == 0 ? m_link->greet(address, origin, protocol) : end();
  };
  link->timer.onTimer = [this, watched, end] {
    // Keeps the link, and with it this running handler, alive when a listener closes the socket.
    const auto held = watched.lock();
    // One count is ours and the other is m_link's.
    const auto isOurs = [&held] { return held.use_count() > 1; };  // else it was closed, or this object is gone
    // Listeners hear in the order of events: opened, then the messages, then closed. One tick can
    // bring all three, since frames may arrive together with the greeting or just before the end.
    const bool wasOpen = held->state == Link::Open, goesOn = held->poll();
    if (!wasOpen && held->state == Link::Open) onOpen();
    for (const std::string& message : std::exchange(held->messages, {}))
      if (isOurs()) onMessage(message);
    if (!goesOn && isOurs()) end();
  };
  link->socket.connect(address->host, address->port, connected, address->security);
}

// --- The link ---

void WebSocket::Link::greet(const Address& address, const std::string& origin, const std::string& protocol) {
  key = base64(randomBytes(16));
  // Only stored here; the first tick sends it.
  outgoing = "GET " + address.path + " HTTP/1.1\r\nHost: " + address.host + ':' + std::to_string(address.port) +
             "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Key: " + key +
             "\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Protocol: " + protocol + "\r\nOrigin: " + origin +
             "\r\n\r\n";
  state = Greeting;
  greetedAt = nowMs();
  timer.start();
}

bool WebSocket::Link::poll() {
  // A lost connection is acted on only after the bytes that came before it have been read.
  const bool isConnected = socket.receive(incoming);
  if (state == Greeting && !takeGreeting()) return false;
  const bool isReadable = state != Open || wslay_event_recv(context.get()) == 0;
  // Sending comes before the other tests, so that a close frame queued while reading still goes
  // out.
  if (!sendAll() || !isReadable || !isConnected) return false;
  return state != Open || !wslay_event_get_close_sent(context.get());  // it answers the peer's, and a broken frame
}

// What follows the headers is the first frame's.
bool WebSocket::Link::takeGreeting() {
  // True also while the answer is incomplete, until it grows to MAX_HEADERS or the time for
  // connecting has passed.
  const auto end = incoming.find("\r\n\r\n");
  if (end == incoming.npos)
    return incoming.size() < MAX_HEADERS && nowMs() - greetedAt < httpSettings().connectSeconds * 1000;
  const std::string headers = incoming.substr(0, end);
  incoming.erase(0, end + 4);
  if (!headers.starts_with("HTTP/1.1 101") || headerOf(headers, "sec-websocket-accept") != acceptKeyOf(key))
    return false;
  // The empty places are wslay's callbacks for parts of frames; only whole messages matter here.
  const wslay_event_callbacks callbacks = {receive, send, fillMask, nullptr, nullptr, nullptr, keep};
  wslay_event_context_ptr made = nullptr;
  if (wslay_event_context_client_init(&made, &callbacks, this) != 0) return false;
  context.reset(made);
  wslay_event_config_set_max_recv_msg_length(made, MAX_MESSAGE);
  state = Open;
  return true;
}

// Before the link is open there is no context, and only the request is sent. What the socket does
// not take stays at the front for the next tick.
bool WebSocket::Link::sendAll() {
  if (context && wslay_event_send(context.get()) != 0) return false;
  outgoing.erase(0, socket.send(outgoing));
  return true;
}

ssize_t WebSocket::Link::receive(wslay_event_context_ptr context, std::uint8_t* buffer, std::size_t size, int,
                                 void* link) {
  std::string& bytes = static_cast<Link*>(link)->incoming;
  // Tells wslay that there is nothing more for now, which ends its reading without an error.
  if (bytes.empty()) return wslay_event_set_error(context, WSLAY_ERR_WOULDBLOCK), -1;
  size = std::min(size, bytes.size());
  std::copy_n(bytes.data(), size, buffer);
  bytes.erase(0, size);
  return ssize_t(size);
}

ssize_t WebSocket::Link::send(wslay_event_context_ptr, const std::uint8_t* data, std::size_t size, int, void* link) {
  static_cast<Link*>(link)->outgoing.append(reinterpret_cast<const char*>(data), size);
  return ssize_t(size);
}

// The protocol has clients mask each frame with an unpredictable key.
int WebSocket::Link::fillMask(wslay_event_context_ptr, std::uint8_t* buffer, std::size_t size, void*) {
  const std::string bytes = randomBytes(size);
  std::copy(bytes.begin(), bytes.end(), buffer);
  return 0;
}

// wslay reports control and binary messages here too, and they are dropped. The text is copied
// because wslay's buffer does not outlast the callback.
void WebSocket::Link::keep(wslay_event_context_ptr, const wslay_event_on_msg_recv_arg* message, void* link) {
  if (message->opcode == WSLAY_TEXT_FRAME)
    static_cast<Link*>(link)->messages.emplace_back(reinterpret_cast<const char*>(message->msg), message->msg_length);
}

}  // namespace platform
