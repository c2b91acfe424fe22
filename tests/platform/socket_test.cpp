/*
 * Drives the client's socket against a listener in the same thread, plain or with a TlsPeer on
 * top. An attempt is started, the loop is turned until its callback reports, and exactly one
 * report may come, never from within connect() itself. With TLS both ends have to move by turns,
 * so the peer's part is passed in and run during the wait. Time limits come from the shared HTTP
 * settings, which are reset after each test.
 */
#include "platform/connections/socket.h"

#include <gtest/gtest.h>

#include "platform/connections/http.h"
#include "server/tcp.h"
#include "support/turns.h"
#include "tls_peer.h"

namespace {

class Socket : public testing::Test {
 protected:
  bool connects(
      const std::string& host, int port, platform::Socket::Security security = platform::Socket::Plain,
      const std::function<void()>& meanwhile = [] {}) {
    results.clear();
    socket.connect(
        host, port, [this](const platform::IoError& error) { results.push_back(error.id); }, security);
    EXPECT_TRUE(results.empty());
    // The comma runs meanwhile() at each check, before the results are looked at, so the peer can
    // answer the handshake.
    EXPECT_TRUE(turnsUntil([&] { return meanwhile(), !results.empty(); }));
    // One more turn would bring out a second report, which the count below forbids.
    platform::turn(1);
    EXPECT_EQ(results.size(), 1u);
    // An error id of 0 stands for success.
    EXPECT_EQ(socket.connected(), results.at(0) == 0);
    return socket.connected();
  }

  void TearDown() override { platform::setHttpSettings({}); }

  TcpListener listener;
  platform::Socket socket;
  std::vector<int> results;
};

TEST_F(Socket, ConnectsToAHostAndAPortAndToNothingElse) {
  // A socket that heeded this proxy would go to port 1 and fail.
  setenv("http_proxy", "http://127.0.0.1:1", 1);
  EXPECT_TRUE(connects("localhost", listener.port()));
  unsetenv("http_proxy");
  EXPECT_TRUE(socket.loopback());

  const std::string port = std::to_string(listener.port());
  for (const std::string& host :
       {"127.0.0.1:" + port + "/", "x@127.0.0.1" + std::string(), std::string("127.0.0.1\0x", 11), {}})
    EXPECT_FALSE(connects(host, listener.port())) << host;
  // Cut to 16 bits, this number would be the listener's own port again.
  EXPECT_FALSE(connects("127.0.0.1", listener.port() + 0x10000));
  EXPECT_FALSE(connects("127.0.0.1", 1));
}

TEST_F(Socket, GivesUpOnAPeerThatStaysSilent) {
  platform::setHttpSettings({.connectSeconds = 1});
  // The system completes the TCP connection by itself, so the limit of one second must cover the
  // TLS handshake as well.
  EXPECT_FALSE(connects("127.0.0.1", listener.port(), platform::Socket::Tls));
}

TEST_F(Socket, GivesUpOnAPeerThatAcknowledgesNothingMore) {
  platform::setHttpSettings({.stallSeconds = 1});
  ASSERT_TRUE(connects("127.0.0.1", listener.port()));
  // The peer is held open but never reads, so the flood fills the buffers and then nothing more is
  // acknowledged.
  const auto peer = listener.accept();
  socket.send(std::string(64 << 20, 'x'));
  std::string received;
  EXPECT_TRUE(turnsUntil([&] { return !socket.receive(received); }));
}

TEST_F(Socket, WithTlsThePeerMustProveThatItIsTheHost) {
  TlsPeer peer;
  const auto greet = [&] { peer.turn(listener); };
  // First the certificate isn't trusted, then it is trusted but names another host, and at last
  // both are right.
  EXPECT_FALSE(connects("localhost", listener.port(), platform::Socket::Tls, greet));
  socket.trustedFile = peer.certificateFile();
  EXPECT_FALSE(connects("127.0.0.1", listener.port(), platform::Socket::Tls, greet));
  EXPECT_TRUE(connects("localhost", listener.port(), platform::Socket::Tls, greet));
}

TEST_F(Socket, WithTlsWhatWasNotTakenMayComeAgainFromAnotherPlace) {
  TlsPeer peer;
  socket.trustedFile = peer.certificateFile();
  ASSERT_TRUE(connects("localhost", listener.port(), platform::Socket::Tls, [&] { peer.turn(listener); }));

  std::string flood;
  // Each piece of 1000 bytes has the next byte value, starting over after 256 pieces, so a lost,
  // repeated or swapped piece shows in the comparison.
  for (int i = 0; flood.size() < 16 << 20; ++i) flood += std::string(1000, char(i));
  const std::size_t taken = socket.send(flood);
  ASSERT_LT(taken, flood.size());
  // OpenSSL by default refuses to repeat a write from another address. The copy makes sure that
  // the rest does lie elsewhere.
  const std::string moved = flood.substr(taken);
  std::string_view rest = moved;
  std::string received;
  EXPECT_TRUE(turnsUntil([&] {
    peer.turn(listener);
    rest.remove_prefix(socket.send(rest));
    return !socket.receive(received) || peer.received.size() == flood.size();
  }));
  EXPECT_TRUE(peer.received == flood);

  peer.send("bye");
  EXPECT_TRUE(turnsUntil([&] { return peer.turn(listener), socket.receive(received) && received == "bye"; }));
}

TEST_F(Socket, OneThatIsGoneWhileItConnectsHearsNothing) {
  // This socket is destroyed at the end of the statement. The next attempt is replaced by the one
  // in connects(). Neither may report.
  platform::Socket().connect("127.0.0.1", listener.port(), [](auto&) { ADD_FAILURE(); });
  socket.connect("127.0.0.1", listener.port(), [](auto&) { ADD_FAILURE(); });
  EXPECT_TRUE(connects("127.0.0.1", listener.port()));
  for (int turn = 0; turn < 10; ++turn) platform::turn(2);
}

TEST_F(Socket, NeverWaitsAndGivesTheLastBytesOfABrokenConnection) {
  ASSERT_TRUE(connects("127.0.0.1", listener.port()));
  auto peer = listener.accept();
  std::string received, words = "bye";
  EXPECT_TRUE(socket.receive(received));
  const std::string flood(64 << 20, 'x');
  EXPECT_LT(socket.send(flood), flood.size());

  peer->send(words, SIZE_MAX);
  peer.reset();  // with unread bytes, which resets the connection
  // The send meets the break first, yet the bytes that came before it must still be handed out by
  // the receive that reports the end.
  EXPECT_EQ(socket.send("more"), 0u);
  EXPECT_FALSE(socket.receive(received));
  EXPECT_EQ(received, "bye");
  EXPECT_FALSE(socket.connected());
}

}  // namespace
