/*
 * Tests the live connection of the talk: the client asks for a list of servers, connects to one of
 * them and hands what is pushed to the receive callback. LiveTalk logs in before each test, as a
 * connection belongs to a session, and turns callbacks into words that take() returns. How often
 * the list was asked for tells how often a connection was tried.
 */
#include "game/social/dunnet/dunnet_channel.h"

#include "data/enums/screen_ids.h"
#include "support/journeys/social_player.h"
#include "ui/ui_mgr.h"

namespace {

using namespace qd_DunnetHelper;

constexpr const char* LIST = "/social/resource/wsserver/list";

struct LiveTalk : SocialPlayer {
  void SetUp() override {
    SocialPlayer::SetUp();
    RequestLoginCheck(noting());
    ASSERT_EQ(take(), "success ");
    // A value that is not present means that messages may have been missed, as happens right after
    // connecting.
    SetWsReceiveCallback(
        [this](const kv_WebValue& message) { log += message.isPresent() ? message["text"].text() + ' ' : "missed "; });
  }
  std::size_t connections() { return robot.social->live.countOf(robot.social->userOf("ann").id); }
  void awaitConnection() {
    robot.until([this] { return connections() == 1; });
  }
  // Taking the paths also removes them, so each call counts the requests since the one before.
  int lists() { return int(robot.rig().web().takePaths(LIST).size()); }
};

TEST_F(LiveTalk, MessagesComeUnderTheKeyOfTheLatestLogin) {
  RequestWebSocket_Connect();
  // The second call comes while the first is under way and must not start another connection, so
  // the list is asked for once.
  RequestWebSocket_Connect();
  awaitConnection();
  EXPECT_EQ(lists(), 1);
  EXPECT_EQ(take(), "missed ");  // whatever was said before
  robot.social->live.push(robot.social->userOf("ann").id, {{"text", "hello"}});
  EXPECT_EQ(take(), "hello ");

  const std::string oldKey = session().sessionKeyPYXCA;
  RequestLoginCheck(noting());
  EXPECT_EQ(take(), "success ");
  // The new login replaces the session's key, and messages must go on arriving under it.
  EXPECT_NE(session().sessionKeyPYXCA, oldKey);
  robot.wait(200);
  robot.social->live.push(robot.social->userOf("ann").id, {{"text", "again"}});
  EXPECT_EQ(take(), "again ");
}

TEST_F(LiveTalk, AFloodOfMessagesLeadsToAQuestionNowAndThen) {
  kv_UIMgr::INST->ckey_active(UIFileCID::DunnetIcon);  // it tells what is new
  RequestWebSocket_Connect();
  awaitConnection();
  robot.wait(500);
  // Drops the requests made so far, so that only the flood is counted.
  robot.rig().web().takePaths("");
  // Fifty messages, 100 milliseconds apart, last about five seconds; one or two questions in that
  // time show that they are gathered.
  for (int i = 0; i < 50; ++i)
    robot.social->live.push(robot.social->userOf("ann").id, {{"text", "!"}}), robot.wait(100);
  const auto questions = robot.rig().web().takePaths("/social/chat/group/list").size();
  EXPECT_TRUE(questions == 1 || questions == 2) << questions;
}

TEST_F(LiveTalk, OneThatBreaksIsOpenedAgainAndGivenUpAfterFourTries) {
  RequestWebSocket_Connect();
  awaitConnection();
  robot.wait(1100);
  robot.social->live.dropAll();
  awaitConnection();
  // One list for the first connection and one for its renewal.
  EXPECT_EQ(lists(), 2);

  const auto isGone = [](WebServer::Reply& reply) { reply = {.status = 500}; };
  // From now on the list leads to a port where no server is expected, so every new try fails.
  robot.social->on("/resource/wsserver/list", [](auto&, auto&) {
    return Json{{"total", 1}, {"wsservers", {{{"host", "127.0.0.1"}, {"port", 1}, {"path", "/"}}}}};
  });
  robot.wait(1100);
  robot.social->live.dropAll();
  robot.until([this] { return robot.sees("OK"); }, 20000);
  // Each of the four tries has asked for the list anew.
  EXPECT_EQ(lists(), 4);
  robot.tap("OK");
  robot.rig().web().next(LIST, isGone);
  // Having given up does not forbid a new start, and a list that fails is not asked for again at
  // once.
  RequestWebSocket_Connect();
  robot.wait(300);
  EXPECT_EQ(lists(), 1);
}

TEST_F(LiveTalk, AnAddressThatIsNoneIsNotAsked) {
  // In turn: a host with a path in it, a port above 65535, a path with line breaks and one without
  // its leading slash.
  const Json servers[] = {{{"host", "127.0.0.1/x?"}, {"port", 80}, {"path", "/"}},
                          {{"host", "127.0.0.1"}, {"port", 70000}, {"path", "/"}},
                          {{"host", "127.0.0.1"}, {"port", 80}, {"path", "/a\r\nb"}},
                          {{"host", "127.0.0.1"}, {"port", 80}, {"path", "a"}}};
  robot.social->on("/resource/wsserver/list", [&](auto&, auto&) { return Json{{"total", 4}, {"wsservers", servers}}; });
  RequestWebSocket_Connect({[this](const kv_WebValue&) { log += "listed "; }});
  EXPECT_EQ(take(), "listed ");
  RequestWebSocket_Connect({[this](const kv_WebValue&) { log += "listed "; }});  // nothing is under way
  EXPECT_EQ(take(), "listed ");
}

}  // namespace
