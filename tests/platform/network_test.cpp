/*
 * Checks downloads, reachability, the watch on network interfaces and the opening of web
 * addresses, with a local HTTP server or replaced system parts. Answers arrive while turnsUntil()
 * turns the loop, so an expectation follows such a wait. The list of interfaces and the URL opener
 * are shared by the whole process, so the tests that replace them put them back.
 */
#include "platform/network.h"

#include <gtest/gtest.h>

#include <optional>

#include "platform/clock.h"
#include "platform/connections/http.h"
#include "platform/real_work.h"
#include "server/http_server.h"
#include "support/turns.h"

namespace {

using namespace platform;

TEST(Network, ADownloadTellsItsProgressAndEndsSilentlyWhenItIsLetGo) {
  // The reply stalls after 2500 of its 5000 bytes, so the download is still under way when its
  // scope ends.
  const HttpServer server(
      [](auto&) { return HttpServer::Reply{.body = std::string(5000, 'x'), .end = HttpServer::Reply::Stall}; });
  bool isAnswered = false;
  {
    const HttpDownload download(server.address(), [&](HttpAnswer&) { isAnswered = true; });
    EXPECT_TRUE(turnsUntil([&] { return download.bytesLoaded() == 2500 && download.bytesTotal() == 5000; }));
  }
  // Waiting for all work to end gives a callback that was wrongly kept its chance to run before
  // the flag is read.
  EXPECT_TRUE(turnsUntil([] { return !RealWork::isUnderWay(); }));
  EXPECT_FALSE(isAnswered);
}

TEST(Network, IsReachableWithAnyAnswer) {
  const auto isReachable = [](const std::string& url) {
    std::optional<bool> answer;
    checkReachable(url, [&](bool is) { answer = is; });
    turnsUntil([&] { return answer.has_value(); });
    // value() throws if no answer has come, so a missing answer can't pass for "not reachable".
    return answer.value();
  };
  std::optional<HttpServer> server(std::in_place, [](auto&) { return HttpServer::Reply{.status = 503}; });
  const std::string address = server->address();
  EXPECT_TRUE(isReachable(address));
  server.reset();
  EXPECT_FALSE(isReachable(address));
}

struct Changes : kv_IBase {
  void onChange() { ++count; }
  int count = 0;
};

TEST(Network, TellsEachChangeOfItsInterfacesOnce) {
  setNetworkInterfaces(std::vector<NetworkInterface>{{"eth0", true}});
  TestClock clock;
  const NetworkWatch watch;
  const auto changes = kv_Make<Changes>();
  application().add<&Changes::onChange>(NETWORK_CHANGE, changes.get());
  clock.advance(3 * NetworkWatch::PERIOD_MS);
  EXPECT_EQ(changes->count, 0);
  setNetworkInterfaces(std::vector<NetworkInterface>{{"eth0", false}});
  clock.advance(3 * NetworkWatch::PERIOD_MS);
  EXPECT_EQ(changes->count, 1);
  setNetworkInterfaces(std::nullopt);
}

TEST(Network, OpensOnlyWebAddresses) {
  std::vector<std::string> opened;
  setUrlOpener([&](const std::string& url) { opened.push_back(url); });
  for (const char* url : {"file:///etc/passwd", "javascript:alert(1)", "-x http://a", "http://", "http://a\nb", ""})
    EXPECT_FALSE(openUrl(url)) << url;
  // The shell's characters must reach the opener unchanged, and the scheme counts in capitals too.
  EXPECT_TRUE(openUrl("http://a.example/?q=$(x)") && openUrl("HTTPS://a.example"));
  EXPECT_EQ(opened, (std::vector<std::string>{"http://a.example/?q=$(x)", "HTTPS://a.example"}));
  setUrlOpener(nullptr);
}

}  // namespace
