/*
 * A raw GET over a local socket shows that the server gives out files from its folder and answers
 * 404 to paths that climb out of it.
 */
#include "server/web_server.h"

#include <gtest/gtest.h>

#include "fresh_folder.h"
#include "platform/connections/socket.h"
#include "platform/files.h"
#include "support/turns.h"

namespace {

// Over a bare connection, since a web client would tidy the path.
std::string get(const WebServer& web, const std::string& target) {
  platform::Socket socket;
  socket.connect("127.0.0.1", std::stoi(web.address().substr(web.address().rfind(':') + 1)),
                 [&](const platform::IoError&) { socket.send("GET " + target + " HTTP/1.1\r\n\r\n"); });
  std::string answer;
  // A false from receive counts as the end of the answer only once the socket is connected.
  turnsUntil([&] { return socket.connected() && !socket.receive(answer); });
  return answer;
}

TEST(WebServer, NoPathLeavesThePatchFolder) {
  const FreshFolder folder;
  platform::writeFile(folder.path() + "/patch/a/file", "published");
  platform::writeFile(folder.path() + "/secret", "secret");
  const WebServer web(folder.path() + "/patch");
  EXPECT_TRUE(get(web, "/patch/a/file?version=../1").ends_with("published"));
  // The secret lies beside the served folder and is asked for directly, by way of a folder, with
  // encoded dots and by its absolute path.
  for (const std::string& name : {std::string("../secret"), std::string("a/../../secret"), std::string("%2e%2e/secret"),
                                  folder.path() + "/secret"})
    EXPECT_TRUE(get(web, "/patch/" + name).starts_with("HTTP/1.1 404")) << name;
}

}  // namespace
