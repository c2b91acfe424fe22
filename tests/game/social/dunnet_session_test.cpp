/*
 * Sends requests straight to the social service's client code, without its screens, and notes how
 * each of them ends. A request ends in success, in failure or dropped, and the fixture writes a
 * word for that end into one shared log, which take() hands over and empties. Most tests log in
 * first, then change the simulated service or script the web server's next reply, and compare the
 * words. Since each word ends in a blank, an end that is called twice shows up as one word too
 * many.
 */
#include "game/social/dunnet/dunnet_link.h"
#include "game/social/dunnet/dunnet_points.h"
#include "game/social/dunnet/dunnet_profile.h"
#include "game/social/dunnet/dunnet_rankings.h"
#include "game/social/dunnet/dunnet_talk.h"
#include "support/journeys/social_player.h"

namespace {

using namespace qd_DunnetHelper;
using Reply = WebServer::Reply;

constexpr const char *ECHO = "/echo", *KEYS = "/social/crypt/commonkey/https", *LOGIN = "/social/account/reauth",
                     *LINK = "/api/dunnet/login", *JOIN = "/api/dunnet/join";

struct DunnetSession : SocialPlayer {
  void SetUp() override {
    SocialPlayer::SetUp();
    // The handler repeats the user's id and the text, or "-" when no text came. It reads code at
    // each call, so a test can change the outcome between two requests, and echoes counts only the
    // requests that got as far as the service.
    robot.social->on(ECHO, [this](SocialService::User& user, const Json& fields) {
      ++echoes;
      return Json{{"code", code}, {"text", user.id + fields.value("text", "-")}};
    });
  }
  // The comma starts the login first and then returns what take() gives, so the log holds only
  // what this login wrote.
  std::string logIn() { return RequestLoginCheck(noting()), take(); }
  void request(const Json& fields) {
    RequestWithKey(ECHO, fields,
                   {[this](const kv_WebValue& answer) { log += answer["text"].text() + ' '; },
                    [this](const kv_WebValue& answer) { log += "fail" + answer["code"].text() + ' '; },
                    [this] { log += "dropped "; }});
  }
  std::string ask(const Json& fields = {{"text", "ü?"}}) { return request(fields), take(); }
  // Success is logged as one member of the answer, picked by the caller. A failure is logged
  // without its code, where request() would add it.
  std::string tell(const char* member, const std::function<void(qd_DunnetHelper::Reply)>& operation) {
    operation({[=, this](const kv_WebValue& answer) { log += answer[member].text() + ' '; },
               [this](const kv_WebValue&) { log += "fail "; }, [this] { log += "dropped "; }});
    return take();
  }
  // The reply is copied into the closure, because the web server asks for it only when a request
  // for that path comes in, long after this call has returned.
  void next(const char* path, const Reply& scripted) {
    robot.rig().web().next(path, [scripted](Reply& reply) { reply = scripted; });
  }

  // With 20000 an echo ends in success; the other codes set below end in failure.
  int echoes = 0, code = 20000;
};

// Each answer that had it would be too large for whoever asks.
TEST_F(DunnetSession, NobodyTakesAnEndlessNameOrTalksWithoutEnd) {
  EXPECT_EQ(logIn(), "success ");
  SocialService::User &ann = robot.social->userOf("ann"), &oswin = robot.social->userOf("@Oswin");
  // The friendship is entered on both sides, so that it can't be the reason for a refusal. The
  // short message to the same friend at the end goes through, which leaves the length as the
  // cause.
  ann.friends[oswin.id] = oswin.friends[ann.id] = 1;
  const std::string endless(100'000, 'x');
  EXPECT_EQ(tell("result", [&](auto reply) { RequestProfile_Modify({.nickName = endless}, reply); }), "fail ");
  EXPECT_EQ(tell("result", [&](auto reply) { RequestProfile_Modify({.comment = endless}, reply); }), "fail ");
  EXPECT_EQ(tell("result", [&](auto reply) { RequestChat_SendMsg(oswin.id, endless, "", reply); }), "fail ");
  EXPECT_EQ(tell("result", [&](auto reply) { RequestChat_SendMsg(oswin.id, "Hello!", "", reply); }), "OK ");
}

TEST_F(DunnetSession, LogsInLinksTheAccountAndAsksUnderItsKey) {
  EXPECT_EQ(ask(), "dropped ");
  EXPECT_EQ(logIn(), "success ");
  // The link is waited for separately, as the login's success alone does not tell that it is done.
  robot.until([] { return session().IsConnected; });
  EXPECT_TRUE(robot.social->userOf("ann").isLinked);
  // Null fields have to reach the handler as an object, just like empty ones: value() of a JSON
  // null would throw instead of giving "-".
  EXPECT_EQ(ask() + ask(nullptr) + ask(Json::object()), "PAL00004ü? PAL00004- PAL00004- ");
  // The client puts /social before the path it was given and sends the key in the query. Scripted
  // replies for the echo must therefore name /social/echo.
  const std::string target = robot.rig().web().requests().back().target;
  EXPECT_TRUE(target.starts_with("/social/echo?key=") && target.find("&e=") != target.npos) << target;

  // What no screen asks for.
  EXPECT_EQ(tell("total_point", [](auto reply) { RequestPointSet(7, reply); }), "310 ");
  EXPECT_EQ(tell("result", [](auto reply) { RequestRank_SetRewardRecieved(1, 1, 1, reply); }), "OK ");
  EXPECT_EQ(tell("result", [](auto reply) { RequestPush_Regist("phone", reply); }), "OK ");
  EXPECT_EQ(tell("result", [](auto reply) { RequestPush_ChangeSetting({.dunnetChat = false}, reply); }), "OK ");
  EXPECT_EQ(tell("content_user_id", [](auto reply) { RequestPush_GetSetting(reply); }), "1 ");
  RequestAchievement_SetComplete(
      "3", [this] { log += "set "; }, [this] { log += "fail "; });
  EXPECT_EQ(take(), "set ");

  // A refusal by the service carries its code to the failure end, while a request without a login
  // is dropped before it is sent.
  code = 43002;
  EXPECT_EQ(ask(), "fail43002 ");
  session().IsLoggedIn = false;
  EXPECT_EQ(ask(), "dropped ");
  // Three requests under the key and the one refused with 43002 make four. The first and the last
  // were dropped and never reached the handler.
  EXPECT_EQ(echoes, 4);
}

TEST_F(DunnetSession, AnExpiredOneIsRenewedOnceForAllWhoWait) {
  logIn();
  robot.social->expireSessions();
  // Forgets the requests of the first login, so that the count of key requests below covers the
  // renewal alone.
  robot.rig().web().takePaths("");
  request({{"text", "a"}});
  request({{"text", "b"}});
  // "PAL00004a " has 10 characters, so 20 mean that both answers are in. Which of the two comes
  // first is left open.
  robot.until([this] { return log.size() == 20; });
  EXPECT_TRUE(log == "PAL00004a PAL00004b " || log == "PAL00004b PAL00004a ") << log;
  log.clear();
  EXPECT_EQ(robot.rig().web().takePaths(KEYS).size(), 1U);

  // Now the renewed session is called expired as well. The request is repeated once after the
  // renewal and then fails, which keeps it from going round for ever: a and b made two echoes,
  // this one makes two more.
  code = SocialService::EXPIRED;  // for ever
  EXPECT_EQ(ask(), "fail41003 ");
  EXPECT_EQ(echoes, 4);
  code = 20000;
  robot.social->expireSessions();
  // If the renewal itself fails, the waiting request fails with it. Nothing of that may stick, so
  // the next request starts a new renewal and succeeds.
  next(LOGIN, {.status = 500});
  EXPECT_EQ(ask(), "fail ");
  EXPECT_EQ(ask(), "PAL00004ü? ");
}

TEST_F(DunnetSession, EachWayToFailEndsInOneCall) {
  // The result and the code both report success here, yet the login must fail over the keys that
  // come with them.
  const std::string keyless = R"({"result": "OK", "code": 20000, "common_key": "c2hvcnQ", "temp_key": "t"})";
  // Each row spoils one reply on the way through the login. The end depends on the path as well as
  // on the damage: at the key request an empty body fails while an empty object is dropped.
  const std::tuple<const char*, Reply, std::string> logins[] = {
      {LINK, {.status = 500}, "fail "},      {LINK, {.body = "<html>"}, "dropped "},
      {KEYS, {.status = 500}, "fail "},      {KEYS, {.body = ""}, "fail "},
      {KEYS, {.body = "{}"}, "dropped "},    {KEYS, {.body = keyless}, "fail "},
      {LOGIN, {.body = "damaged"}, "fail "}, {LOGIN, {.end = Reply::Mute}, "fail "},
      {LOGIN, {.status = 291}, "dropped "}};
  for (const auto& [path, reply, expected] : logins) {
    next(path, reply);
    EXPECT_EQ(logIn(), expected) << path << ' ' << reply.body;
  }
  logIn();
  // These replies have no code that could be read, so the log shows a bare "fail ".
  const std::pair<Reply, std::string> answers[] = {{{.body = ""}, "fail "},
                                                   {{.body = "damaged"}, "fail "},
                                                   {{.status = 404}, "fail "},
                                                   {{.end = Reply::Cut}, "fail "}};
  for (const auto& [reply, expected] : answers) {
    next("/social/echo", reply);
    EXPECT_EQ(ask(), expected) << reply.body;
  }
}

TEST_F(DunnetSession, MaintenanceShowsOneDialogAndEndsWithTheNextLogin) {
  logIn();
  robot.social->isInMaintenance = true;
  request({});
  request({});
  robot.until([this] { return log == "dropped dropped "; });
  log.clear();
  // Both dropped requests share one dialog, and this single tap has to close it.
  robot.tap("OK");  // it would fail with two of them
  // A login during the maintenance is dropped too and must not open the way for later requests.
  // Only a login that succeeds does that.
  EXPECT_EQ(logIn(), "dropped ");
  EXPECT_EQ(ask(), "dropped ");
  robot.social->isInMaintenance = false;
  EXPECT_EQ(logIn() + ask(), "success PAL00004ü? ");
  EXPECT_FALSE(robot.sees("OK"));
}

TEST_F(DunnetSession, LinkingAnswersByTheCode) {
  const std::tuple<std::string, std::string, bool> cases[] = {
      {"000", "success ", true}, {"001", "fail ", false},   {"002", "fail ", false}, {"005", "fail ", false},
      {"004", "dropped ", true}, {"777", "dropped ", true}, {"006", "fail ", false}, {"nonsense", "dropped ", true}};
  for (const auto& [answer, expected, isLinked] : cases) {
    // Set anew for each row, so that a false afterwards can only come from this row's answer. The
    // codes that end in "fail " clear it; success and the dropped ones leave it as it was.
    session().IsConnected = true;
    next(JOIN, {.body = answer == "nonsense" ? "<html>" : R"({"code": ")" + answer + R"("})"});
    const Outcome outcome = noting();
    RequestConnectWithPyxOnJoin("PAL00004", outcome.onSuccess, outcome.onFailed, outcome.onDropped);
    EXPECT_EQ(take(), expected) << answer;
    EXPECT_EQ(session().IsConnected, isLinked) << answer;
  }
  // Read once after the last row, so it does not tell which of the answers raised it.
  EXPECT_TRUE(session().IsMaintenance);
}

}  // namespace
