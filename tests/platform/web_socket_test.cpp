/*
 * Tests the client's web socket against a peer written by hand, so that frames can be split,
 * joined, damaged or sent along with the greeting. The client's callbacks write words into `log`,
 * and turn() plays the server: it accepts, reads, greets and sends what stands in `out`. hears()
 * turns until the log is long enough, then compares and empties it, so each call covers what came
 * since the last.
 */
#include "platform/connections/web_socket.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>

#include "platform/connections/http.h"
#include "server/tcp.h"
#include "support/turns.h"
#include "tls_peer.h"

namespace {

// Builds a frame as a server sends it, without a mask. Lengths from 126 on take a marker and two
// bytes, the high one first: 3000 becomes 126, 0x0B, 0xB8. That reaches up to 65535 bytes.
std::string frame(const std::string& payload, int firstByte = 0x81) {
  std::string bytes(1, char(firstByte));
  if (payload.size() < 126) bytes += char(payload.size());
  else bytes += {char(126), char(payload.size() >> 8), char(payload.size())};
  return bytes + payload;
}

// A client and a listener that answers as a test says.
struct WebSocketTest : testing::Test {
  WebSocketTest() {
    socket.onOpen = [this] { log += "open "; };
    socket.onClosed = [this] { log += "closed "; };
    // Cutting the text keeps the log short: a message of 3000 letters is logged as 20.
    socket.onMessage = [this](const std::string& text) { log += text.substr(0, 20) + ' '; };
  }
  void TearDown() override { platform::setHttpSettings({}); }

  void open(const std::string& scheme = "ws://localhost:") {
    socket.open(scheme + std::to_string(listener.port()) + "/talk?a", "http://here", "chat");
  }
  bool hears(const std::string& expected) {
    // The wait goes by length alone, so wrong words of the same length end it too and then fail
    // the comparison.
    const bool came = turnsUntil([&] { return turn(), log.size() >= expected.size(); });
    EXPECT_EQ(std::exchange(log, {}), expected);
    return came;
  }
  void turn() {
    if (auto made = listener.accept()) peer.emplace(std::move(*made)), received.clear();
    if (!peer) return;
    (void)peer->receive(received, SIZE_MAX);
    const auto end = received.find("\r\n\r\n");
    // The request is cut off once it is answered, so what stays in `received` are the client's
    // frames.
    if (end != received.npos && received.starts_with("GET ")) {
      request = received.substr(0, end);
      received.erase(0, end + 4);
      // `first` joins the greeting in one send, so that the client may get frames in the same read
      // as the headers.
      out += greeting(request) + first;
    }
    peer->send(out, SIZE_MAX);
  }
  static std::string greeting(const std::string& request) {
    const std::string lead = "Sec-WebSocket-Key: ";
    const std::string text =
        request.substr(request.find(lead) + lead.size(), 24) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    // The SHA-1 digest of 20 bytes becomes 28 characters of Base64, and EVP_EncodeBlock adds a
    // zero byte: 29.
    unsigned char digest[20], encoded[29];
    EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_sha1(), nullptr);
    EVP_EncodeBlock(encoded, digest, 20);
    // The odd capitals and the double space check that the client ignores case and blanks in
    // headers.
    return "HTTP/1.1 101 Switching Protocols\r\nsec-websocket-ACCEPT:  " +
           std::string(reinterpret_cast<char*>(encoded)) + "\r\n\r\n";
  }

  TcpListener listener;
  std::optional<TcpConnection> peer;
  std::string received, request, out, first, log;
  platform::WebSocket socket;
};

TEST_F(WebSocketTest, TakesFramesThatAreSplitJoinedOrCameWithTheGreeting) {
  first = frame("early");
  open();
  hears("open early ");
  EXPECT_TRUE(request.starts_with("GET /talk?a HTTP/1.1\r\n")) << request;
  // 0x01 starts a text that isn't finished, and 0x80 is its last part. The final frame stops after
  // 50 of its 3004 bytes: 4 of header and 46 of payload.
  out = frame("one") + frame("two") + frame("spl", 0x01) + frame("it", 0x80) +
        frame(std::string(3000, 'x')).substr(0, 50);
  hears("one two split ");
  out = frame(std::string(3000, 'x')).substr(50);
  hears(std::string(20, 'x') + ' ');

  received.clear();
  EXPECT_TRUE(socket.send("hello"));
  // The frame has 2 bytes of header, 4 of mask and 5 of payload, 11 in all.
  turnsUntil([this] { return turn(), received.size() >= 11; });
  ASSERT_EQ(received.size(), 11U);
  // A client's payload is masked: each byte is combined with one of the four mask bytes at 2 to 5,
  // in turn.
  for (int i = 0; i < 5; ++i) received[6 + i] ^= received[2 + i % 4];
  EXPECT_EQ(received.substr(6), "hello");
  received.clear();
  out = frame("?", 0x89);  // a ping
  turnsUntil([this] { return turn(), received.size() >= 7; });
  // 0x8A is a pong, which must answer the ping without the test's asking.
  EXPECT_EQ(received[0], char(0x8A));
}

TEST_F(WebSocketTest, EachFailureClosesIt) {
  socket.open("http://localhost:1/", "", "");
  hears("closed ");
  socket.open("ws://localhost:1/", "", "");
  hears("closed ");
  // The line break in the origin would add a header of its own to the request, so the socket must
  // refuse it.
  socket.open("ws://localhost:" + std::to_string(listener.port()) + "/", "http://here\r\nCookie: ours", "chat");
  hears("closed ");
  open();
  // turn() greets in the same call that stores the request, so the client can still open before
  // the peer goes.
  turnsUntil([this] { return turn(), !request.empty(); });
  peer.reset();
  hears("open closed ");

  // 127 announces a length of eight bytes, here 0x200000 or 2 MiB. Only one byte follows, so the
  // socket must refuse by the announced length and not wait for the rest.
  const std::string huge = {char(0x81), 127, 0, 0, 0, 0, 0, 0x20, 0, 0, 'x'};
  // The other two are a text that isn't valid UTF-8 and a close frame with status 0x03E8, which is
  // 1000.
  for (const std::string& bytes : {huge, frame("\xFF\xFE"), frame("\x03\xE8", 0x88)}) {
    request.clear();
    first = bytes;
    open();
    hears("open closed ");
    EXPECT_FALSE(socket.isOpen() || socket.send("lost"));
  }
}

TEST_F(WebSocketTest, AGreetingWithoutTheRightKeyIsRefused) {
  const std::string headers[] = {"HTTP/1.1 200 OK\r\n\r\n", "HTTP/1.1 101 X\r\nSec-WebSocket-Accept: no\r\n\r\n",
                                 std::string(20000, 'x')};
  for (const std::string& answer : headers) {
    open();
    turnsUntil([&] {
      // The test accepts by itself instead of through turn(), which would send the right greeting.
      // The last answer never ends its headers, so the client must give up by their size.
      if (auto made = listener.accept()) peer.emplace(std::move(*made)), out = answer;
      return peer && (peer->send(out, SIZE_MAX), !log.empty());
    });
    EXPECT_EQ(std::exchange(log, {}), "closed ");
    peer.reset();
  }
}

TEST_F(WebSocketTest, MayBeClosedOrLetGoInItsOwnCallbacks) {
  first = frame("one") + frame("two");
  // The second frame came along with the first, but must not be told once the socket is closed.
  // Nor does a close of one's own call onClosed.
  socket.onMessage = [this](const std::string& text) { log += text, socket.close(); };
  open();
  hears("open one");
  auto other = std::make_unique<platform::WebSocket>();
  // The reset destroys the socket, and with it this very function, while it runs. The text is
  // logged before that, and nothing captured is used after it.
  other->onMessage = [&](const std::string& text) { log += text, other.reset(); };
  other->open("ws://localhost:" + std::to_string(listener.port()) + "/", "", "");
  hears("one");
  EXPECT_FALSE(other);
}

TEST_F(WebSocketTest, WithTlsThePeerMustProveItself) {
  TlsPeer tls;
  open("wss://localhost:");
  turnsUntil([&] { return tls.turn(listener), !log.empty(); });
  EXPECT_EQ(std::exchange(log, {}), "closed ");
  socket.trustedFile = tls.certificateFile();
  open("wss://localhost:");
  turnsUntil([&] { return tls.turn(listener), tls.received.ends_with("\r\n\r\n"); });
  // The failed attempt got no request through, so `received` holds just the one whose key is
  // answered here.
  tls.send(greeting(tls.received) + frame("safe"));
  turnsUntil([&] { return tls.turn(listener), log.ends_with("safe "); });
  EXPECT_EQ(log, "open safe ");
}

}  // namespace
