#include "platform/socket.h"

#include <gtest/gtest.h>

#include "server/tcp.h"
#include "support/turns.h"

namespace {

class Socket : public testing::Test {
 protected:
  bool connects(const std::string& host, int port, platform::Socket::Security security = platform::Socket::Plain) {
    results.clear();
    socket.connect(
        host, port, [this](const platform::IoError& error) { results.push_back(error.id); }, security);
    EXPECT_TRUE(results.empty());
    EXPECT_TRUE(turnsUntil([this] { return !results.empty(); }));
    platform::turn(1);
    EXPECT_EQ(results.size(), 1u);
    EXPECT_EQ(socket.connected(), results.at(0) == 0);
    return socket.connected();
  }

  TcpListener listener;
  platform::Socket socket;
  std::vector<int> results;
};

TEST_F(Socket, ConnectsToAHostAndAPortAndToNothingElse) {
  setenv("http_proxy", "http://127.0.0.1:1", 1);
  EXPECT_TRUE(connects("localhost", listener.port()));
  unsetenv("http_proxy");
  EXPECT_TRUE(socket.loopback());

  const std::string port = std::to_string(listener.port());
  for (const std::string& host :
       {"127.0.0.1:" + port + "/", "x@127.0.0.1" + std::string(), std::string("127.0.0.1\0x", 11), {}})
    EXPECT_FALSE(connects(host, listener.port())) << host;
  EXPECT_FALSE(connects("127.0.0.1", listener.port() + 0x10000));
  const int closedPort = TcpListener().port();
  EXPECT_FALSE(connects("127.0.0.1", closedPort));
}

TEST_F(Socket, WithTlsAPeerThatProvesNothingIsRefused) {
  socket.connect(
      "127.0.0.1", listener.port(), [this](auto& error) { results.push_back(error.id); }, platform::Socket::Tls);
  turnsUntil([this] { return listener.accept().has_value(); });
  ASSERT_TRUE(turnsUntil([this] { return !results.empty(); }));
  EXPECT_NE(results[0], 0);
}

TEST_F(Socket, OneThatIsGoneWhileItConnectsHearsNothing) {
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
  EXPECT_EQ(socket.send("more"), 0u);
  EXPECT_FALSE(socket.receive(received));
  EXPECT_EQ(received, "bye");
  EXPECT_FALSE(socket.connected());
}

}  // namespace
