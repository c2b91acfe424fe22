/*
 * Runs the operator login's web requests on a simulated PC against a scripted web server, and
 * checks what each answer leaves behind: popup, login state, balance or callback. A test queues a
 * reply for one path, calls the request function, lets the robot run frames until the answer is
 * handled, and then looks at the result. Login state, popups and the loading bar are global, so
 * the fixture restarts the robot and sets the credentials and session key again before each test.
 */
#include "game/login/nuv_helper.h"

#include <nlohmann/json.hpp>

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/login/login_helper.h"
#include "game/options/campagin_code_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "game/social/dunnet/operator_login.h"
#include "platform/connections/http.h"
#include "protocol/web_answer.h"
#include "support/journeys/channel_robot.h"

namespace {

using namespace NUVHelper;
using Reply = WebServer::Reply;

// The payload is pasted in as raw JSON, without quotes, so it must be valid JSON itself:
// coded("005") gives {"code": "005", "payload": {}}.
Reply coded(const std::string& code, const std::string& payload = "{}") {
  return {.body = R"({"code": ")" + code + R"(", "payload": )" + payload + "}"};
}

// The operator's edition on a PC, with scripted answers.
struct NuvWebApi : testing::Test {
  // The credentials are set after the restart, so each run begins with the same ones. The "&" in
  // the token is deliberate: it would split the form body if it were sent unescaped.
  void start() {
    robot.restart();
    SetNUVLogInInfo("12", "t&k");
    qd_LoginHelper::setGameSessionKey("key");
  }
  void SetUp() override { start(); }

  // The reply is captured by value because the handler runs after this call has returned, when a
  // caller's temporary is already gone.
  void answer(const std::string& path, const Reply& scripted) {
    web.next(path, [scripted](Reply& reply) { reply = scripted; });
  }
  // Needs at least one request on record, and at() throws if that request carries no "gsk" header.
  std::string lastRequest() {
    const WebServer::Request request = web.requests().back();
    return request.headers.at("gsk") + ' ' + request.body;
  }
  // Waits for the popup, closes it and checks that the game goes on. This sets the popups that
  // only inform apart from those that exit.
  void dismiss(const std::string& text) {
    robot.until([&] { return robot.sees(text); });
    robot.tap("OK");
    robot.until([] { return PopupHelper::PopupOpenCnt() == 0; });
    EXPECT_FALSE(robot.rig().exitCode());
  }

  ChannelRobot robot{{.width = 568, .height = 320}, {"use_nuv_login"}};
  WebServer& web = robot.rig().web();
};

// An empty text means that the wording is not checked, only that a popup exits. The last case has
// the same body as the "000" case before it, but its connection is cut. Only "002" makes the game
// forget the operator login.
TEST_F(NuvWebApi, EveryFailedLoginCheckEndsInAPopupThatExits) {
  const struct {
    Reply reply;
    std::string text;
    bool forgets = false;
  } cases[] = {
      {coded("002"), "That failed. Please try again later.", true},
      {coded("005"), "ErrorCode(005)"},
      {coded("006"), "This account is locked."},
      {coded("007"), "This account was deleted."},
      {coded("500")},
      {coded("000")},
      {{.body = "<html>"}, "That failed. Please try again later."},
      {{.body = coded("000").body, .end = Reply::Cut}},
  };
  for (const auto& [reply, text, forgets] : cases) {
    SCOPED_TRACE(reply.body);
    // SetUp has already started the first case. The later ones need a new start because the case
    // before them ended in an exit. Comparing addresses works because the loop binds by reference.
    if (&reply != &cases[0].reply) start();
    qd_LoginHelper::SetToNuvLoggedIn();
    qd_LoadingBarHelper::StartLoading();
    answer("/api/auth/nuv_login", reply);
    RequestNUVLoginCheck_C2QAVWEB();
    robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
    // The token "t&k" arrives as "t%26k", so the server reads one field and not two.
    EXPECT_EQ(lastRequest(), "key viewer_id=12&onetime_token=t%26k&platform=pc");
    EXPECT_TRUE(text.empty() || robot.sees(text));
    EXPECT_EQ(qd_LoginHelper::IsNuvLoggedIn(), !forgets);
    EXPECT_EQ(qd_LoginHelper::GameSessionKey(), "key");
    if (reply.body == coded("500").body) robot.back();  // it has two popups, and the upper one exits
    else robot.tap("OK");
    robot.until([&] { return robot.rig().exitCode() == 0; });
  }
}

// No restart is needed between these cases, since a failed link closes its popup and leaves the
// guest logged in. The body "{}" has no code at all and gets the general message.
TEST_F(NuvWebApi, AFailedLinkOnlySaysSo) {
  const std::pair<Reply, std::string> cases[] = {{coded("001"), "The account could not be linked."},
                                                 {coded("002"), "This account is linked to another player."},
                                                 {coded("777"), "ErrorCode(777)"},
                                                 {{.body = "{}"}, "That failed. Please try again later."}};
  qd_LoginHelper::setChannelType(kv_LoginChannelType::GUEST);
  qd_LoginHelper::setLoginState(LOGINSTATE_NUV_IDLINK_FLOW);
  for (const auto& [reply, text] : cases) {
    qd_LoadingBarHelper::StartLoading();
    answer("/api/auth/nuv_link", reply);
    RequestGuestToNuvIDLink();
    dismiss(text);
    EXPECT_TRUE(qd_LoginHelper::IsGuestLogin());
  }
}

// The seconds passed in add up, but only once the user info has arrived and the channel is NUV.
// Both calls with 4000 would otherwise be past the hour and ask.
TEST_F(NuvWebApi, ExtendsTheTokenAfterEachHourInTheGame) {
  const auto asksAfter = [&](double seconds) {
    RequestNUVTokenExtend(seconds);
    robot.step();
    return !web.takePaths("/api/auth/nuv_extend").empty();
  };
  EXPECT_FALSE(asksAfter(4000));
  qd_LoginHelper::setLoginUserInfoRecvSucess(true);
  qd_LoginHelper::setChannelType(kv_LoginChannelType::PYX);
  EXPECT_FALSE(asksAfter(4000));
  qd_LoginHelper::setChannelType(kv_LoginChannelType::NUV);
  // 3599.9 stays just under 3600; the 0.2 that follows brings the sum to 3600.1 and triggers the
  // request.
  EXPECT_FALSE(asksAfter(3599.9));
  answer("/api/auth/nuv_extend", {.status = 500});
  RequestNUVTokenExtend(0.2);
  EXPECT_TRUE(asksAfter(3000));  // spent waiting for the answer
  // Had the 3000 seconds of waiting counted, the sum would be 6599 and this call would ask again.
  // The failed request with status 500 also opened no popup.
  EXPECT_FALSE(asksAfter(3599));
  EXPECT_EQ(PopupHelper::PopupOpenCnt(), 0);
  // One more second completes the 3600. A refusal by code is told to the player, unlike the server
  // error before it.
  answer("/api/auth/nuv_extend", coded("001"));
  EXPECT_TRUE(asksAfter(1));
  dismiss(kv_TextL10N::INST().Get(kv_ConstTIDs::NUV_TOKEN_EXTEND_BAD_REQUEST));

  // 3590 and 7 seconds of frames make 3597, still too early; 4 more make 3601, and the request
  // goes out.
  EXPECT_FALSE(asksAfter(3590));
  robot.wait(7000);  // each frame counts
  EXPECT_FALSE(asksAfter(0));
  robot.wait(4000);
  EXPECT_TRUE(asksAfter(0));
}

TEST_F(NuvWebApi, KeepsTheBalanceUnlessANewOneComes) {
  // Folds three results into one string: "new " if the callback ran, then the balance held now,
  // then " again" if the flag set here is still up.
  const auto ask = [&](const Reply& reply) {
    std::string heard;
    ADDNUVPOINT_BEING = true;
    answer("/billing/user/get_point", reply);
    ReqestGetNUVPoint([&] { heard = "new "; });
    robot.step();
    return heard + CARRY_NUV_POINT() + (ADDNUVPOINT_BEING ? " again" : "");
  };
  // The balance comes percent-encoded, so "1%2C200" is shown as "1,200". A refusal leaves that
  // value in place, ignores the 5 it carries and lowers the flag; a server error leaves the flag
  // up as well.
  EXPECT_EQ(ask(coded("000", R"({"point": "1%2C200"})")), "new 1,200");
  EXPECT_EQ(ask(coded("001", R"({"point": 5})")), "1,200");
  EXPECT_EQ(ask({.status = 500}), "1,200 again");
}

TEST_F(NuvWebApi, TellsWhatBecameOfACampaignCode) {
  // The popup must be dismissed before the next try, so that each text is matched against its own
  // reply.
  const auto submit = [&](const Reply& reply, std::uint32_t text) {
    answer("/api/campaign_code/check", reply);
    RequestCampaginCode("A B");
    robot.step();
    dismiss(kv_TextL10N::INST().Get(text));
    WebViewHelper::CloseWebView();  // the campaign's page, for another try
  };
  const std::pair<std::string, std::uint32_t> refusals[] = {{"001", 7120683}, {"003", 7120683}, {"004", 7120684},
                                                            {"005", 7120685}, {"006", 7120750}, {"007", 7120751}};
  for (const auto& [code, text] : refusals) submit(coded(code), text);
  submit({.status = 500}, kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING);
  submit(coded("000"), kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING);  // the game server is not there to give the present
  EXPECT_EQ(PopupHelper::PopupOpenCnt(), 0);
}

TEST_F(NuvWebApi, LogsInToTheSocialServiceAndJoinsItOnce) {
  // The server's account must carry the viewer id that the token is requested for, or the login
  // would not lead to "ann".
  robot.server.add("ann", "new").m_strViewerId = "12";
  std::string token;
  platform::httpPost(web.address() + "/api/auth/get_nuv_credential", {{"viewer_id", "12"}},
                     [&](auto& answer) { token = kv_WebAnswer(answer.body).payload()["onetime_token"].text(); });
  robot.until([&] { return !token.empty(); });
  SetNUVLogInInfo("12", token);
  qd_LoginHelper::setLoginState(LOGINSTATE_NUV_PC);
  std::string log;
  const auto logIn = [&](const Reply& reply) {
    answer("/api/dunnet/login", reply);
    web.takePaths("");
    // The log is read only after input is free again, so a second callback would show up as an
    // extra word.
    RequestNUVToDunnetLogin([&] { log += "success "; }, [&] { log += "fail "; }, [&] { log += "maintenance "; });
    robot.until([&] { return !log.empty(); });
    robot.awaitFreeInput();
    return std::exchange(log, {});
  };
  EXPECT_EQ(logIn({.status = 500}), "fail ");
  for (const char* const code : {"500", "777"}) EXPECT_EQ(logIn(coded(code)), "fail ");
  EXPECT_EQ(logIn(coded("006")), "maintenance ");
  EXPECT_TRUE(qd_DunnetHelper::session().IsMaintenance);

  bool isPrepared = false;
  qd_DunnetHelper::Prepare({.onSuccess = [&] { isPrepared = true; }});
  robot.until([&] { return isPrepared; });
  // With "Y" no join request is sent; with "N" exactly one follows the successful login.
  EXPECT_EQ(logIn(coded("000", R"({"is_dunnet": "Y"})")), "success ");
  EXPECT_EQ(web.takePaths("/api/dunnet/join").size(), 0U);
  EXPECT_EQ(logIn(coded("000", R"({"is_dunnet": "N", "channel_type": "2"})")), "success ");
  robot.until([&] { return web.takePaths("/api/dunnet/join").size() == 1; });
  EXPECT_EQ(qd_LoginHelper::UniqueId(), robot.social->userOf("ann").id);
  // A "000" from the scripted path is not enough: with a token that the web server did not issue,
  // the login still fails.
  SetNUVLogInInfo("12", "a guess");
  EXPECT_EQ(logIn(coded("000")), "fail ");
}

}  // namespace
