/*
 * Takes players through the web part of the login as guest, portal or operator player, on a phone
 * and on a PC. A portal login leaves the client through an opened page and comes back as an
 * address whose payload is Base64 over JSON; the helpers here build such returns and read the
 * state that was sent along. Pressing start again stands for the next login and shows what was
 * really saved. Returns that are broken or that nobody asked for must leave the saved login alone.
 */
#include "game/login/web_login.h"

#include "base/text/base64.h"
#include "game/login/login_helper.h"
#include "game/login/server_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "platform/files.h"
#include "platform/system/browser_invocation.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/web_view_hand.h"

namespace {

using namespace qd_LoginHelper;

constexpr const char* FAILED = "You could not be signed in.";

std::string returnWith(const std::string& json) { return "qavmjp://sendparam?payload=" + Base64::encode(json); }
const std::string STRANGERS_RETURN =
    returnWith(R"({"code": "000", "payload": {"login_skip_key": "theirs", "game_session_key": "theirs"}})");

// The marker has 7 characters, so the text after it is the state, which must be the last parameter
// of the page's address.
std::string stateOf(const std::string& page) { return Base64::decode(page.substr(page.find("&state=") + 7)).value(); }

// The guest of a running game follows the suggestion to sign in.
void linkGuest(ChannelRobot& robot) {
  // Needs a guest in a running game. A failed assertion leaves only this helper, and the test
  // itself goes on.
  ASSERT_TRUE(OpenSuggestLogin());
  robot.tap("Sign in");
}

TEST(WebLogin, AGuestAgreesToTheTermsAndSkipsTheChoiceNextTime) {
  ChannelRobot robot({.phone = true});
  robot.pressStart();
  robot.tap("Play as a guest");
  robot.until(showsWebView);
  robot.wait(1000);
  robot.picture("terms");
  tapInWebView(robot, "btn_cancel");
  robot.tap("OK");
  // Cancelling the terms must leave no trace: the status was asked for, and no account was
  // requested.
  EXPECT_EQ(robot.rig().web().takePaths("/api/provision/"), std::vector<std::string>{"status"});
  robot.agreeToTerms();
  robot.awaitLogin("guest1");
  EXPECT_EQ(LoginState(), LOGINSTATE_UNSELECTED_SMARTDEVICE);
  EXPECT_EQ(ServerConnectID(), 2);
  const std::string firstSession = GameSessionKey();

  // This time the saved key is enough, with neither a choice nor the terms in between.
  robot.pressStart();
  robot.awaitLogin("guest1");
  EXPECT_NE(GameSessionKey(), firstSession);
  EXPECT_EQ(UniqueId(), "guest1");
}

TEST(WebLogin, ThePortalSignsAPhoneInAndIsAskedAgainWhenTheKeyHasExpired) {
  ChannelRobot robot({.phone = true});
  robot.startAtPortal();
  EXPECT_EQ(stateOf(robot.openedPages.at(0)), R"({"platform":"android"})");
  EXPECT_TRUE(isFirstLogIn());
  EXPECT_FALSE(OpenSuggestLogin());

  robot.pressStart();
  robot.awaitLogin("portal");
  EXPECT_EQ(robot.openedPages.size(), 1u);

  // The saved key no longer fits the account, so the client must drop it and open the portal a
  // second time.
  robot.server.account("portal").m_strSkipKey = "another";
  robot.pressStart();
  robot.until([&] { return robot.openedPages.size() == 2; });
  EXPECT_FALSE(HasLoginSkipKey());
  robot.comeBack(robot.visitPortal());
  robot.awaitLogin("portal");
}

TEST(WebLogin, WhoComesBackWithoutALoginCanChooseAgain) {
  ChannelRobot robot({.phone = true});
  robot.pressStart();
  robot.tap("Sign in with an account");
  robot.wait(500);
  robot.picture("channels");
  robot.tap("Cancel");
  robot.chooseChannel("Portal account");
  robot.comeBack();
  // A refusal that still carries a key, a payload that decodes to broken JSON, and one that cannot
  // be decoded. After each the loading cover must be gone, so that the player can choose again.
  for (const std::string& address : {returnWith(R"({"code": "001", "payload": {"login_skip_key": "k"}})"),
                                     returnWith("{"), std::string("qavmjp://sendparam?payload=%")}) {
    robot.chooseChannel("Portal account");
    platform::application().dispatch(platform::INVOKE, {address});
    EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading()) << address;
  }
  // The scheme lacks a letter and the valid address is only a part of the query, so a mere search
  // for it within the text would wrongly accept it.
  robot.comeBack("qavjp://sendparam?x=" + STRANGERS_RETURN);
  EXPECT_FALSE(HasLoginSkipKey());

  robot.wait(500);
  robot.tap("Play as a guest");
  robot.agreeToTerms();
  robot.awaitLogin("guest1");
  // No page is awaited any more, so this login must not replace that of the guest.
  robot.comeBack(STRANGERS_RETURN);
  EXPECT_EQ(LoginSkipKey(), robot.server.account("guest1").m_strSkipKey);
}

TEST(WebLogin, AGuestsLinkKeepsTheAccountAndTakesOneReturn) {
  ChannelRobot robot({.phone = true});
  robot.startAsGuest();
  int continued = 0;
  ASSERT_TRUE(OpenSuggestLogin([&] { ++continued; }));
  robot.wait(500);
  robot.picture("suggestion");
  robot.tap("Buy as guest");
  // Buying as a guest closes the suggestion and runs the callback exactly once.
  robot.until([&] { return !robot.sees("Buy as guest"); });
  EXPECT_EQ(continued, 1);

  linkGuest(robot);
  EXPECT_EQ(stateOf(robot.openedPages.at(0)),
            R"({"platform":"android","gsk":")" + GameSessionKey() + R"(","type":"pyx_link"})");
  // Forgets the requests made so far, so that the later check sees only what follows the return.
  robot.rig().web().takePaths("");
  robot.comeBack(robot.visitPortal());
  // The first return has used up the open request, so a second one must change nothing.
  robot.comeBack(STRANGERS_RETURN);
  robot.until([&] { return robot.sees("The account is linked."); });
  robot.tap("OK");
  EXPECT_FALSE(isFirstLogIn() || robot.rig().exitCode());
  EXPECT_TRUE(robot.rig().web().takePaths("/api/").empty());

  // The link changes the channel but not the account, so the next start still leads to guest1.
  robot.pressStart();
  robot.awaitLogin("guest1");
  EXPECT_EQ(ChannelType(), kv_LoginChannelType::PYX);
}

TEST(WebLogin, AGuestIsAskedOnceMoreBeforeALinkToTheOperator) {
  ChannelRobot robot({.phone = true}, {"use_nuv_login"});
  robot.startAsGuest();
  ASSERT_TRUE(OpenSuggestLogin());
  robot.tap("Sign in");
  robot.wait(500);
  robot.picture("question");
  EXPECT_TRUE(robot.sees("Link"));
  // Cancelling must leave the guest unlinked, as the login state shows.
  robot.tap("Cancel");
  robot.until([&] { return !robot.sees("Link"); });
  EXPECT_EQ(LoginState(), LOGINSTATE_UNSELECTED_SMARTDEVICE);
}

TEST(WebLogin, TheStateTextEscapesTheKey) {
  ChannelRobot robot({.phone = true});
  robot.startAtLogin();
  // The quotes in this key would close its JSON string early and add a type of their own. In the
  // state they must come out escaped, within the one value of gsk.
  setChannelType(kv_LoginChannelType::GUEST), setLoginSkipKey("skip"), setGameSessionKey(R"(a","type":"b)");
  RequestLoginPYX();
  EXPECT_EQ(stateOf(robot.openedPages.at(0)), R"({"platform":"android","gsk":"a\",\"type\":\"b","type":"pyx_link"})");
}

TEST(WebLogin, APcTakesItsSessionFromTheBrowser) {
  ChannelRobot robot({});
  robot.server.add("ann", "veteran");
  // The browser hands over the session key, the channel type 2 and the player's id before the
  // client starts.
  platform::invoke({"--from-browser", robot.server->openSession("ann"), "2", "ann's id"});
  robot.pressStart();
  robot.agreeToTerms();
  robot.awaitLogin("ann");
  EXPECT_EQ(ChannelType(), kv_LoginChannelType::PYX);
  EXPECT_EQ(UniqueId(), "ann's id");
  // A session from the browser holds for this run, so the channel is not written to the file.
  EXPECT_FALSE(platform::readFile("app-storage:/login._info_"));

  // A client that already has its session must not take another from a later call.
  platform::invoke({"--from-browser", "theirs", "2", "id"});
  robot.step();
  EXPECT_NE(GameSessionKey(), "theirs");

  robot.end();
  // The id is missing, so there is no usable login and the game can only be left.
  platform::invoke({"--from-browser", "key", "2"});
  robot.startAtLogin();
  robot.until([&] { return robot.sees(FAILED); });
  robot.tap("Exit");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(WebLogin, EachRefusalHasItsWordsAndAGuestKeepsTheKey) {
  // 001 has only the common words, while 005 adds its code to them. 006, 007 and 940 have words of
  // their own, and 940 offers only the exit.
  const struct {
    std::string code, text, button;
  } cases[] = {{"001", FAILED, "OK"},
               {"005", FAILED + std::string("\nError Code : #005"), "OK"},
               {"006", "This account is locked.", "OK"},
               {"007", "This account was deleted.", "OK"},
               {"940", "Nobody can sign in just now. Please try again later.", "Exit"}};
  ChannelRobot robot({.width = 568, .height = 320, .phone = true});
  robot.startAsGuest();
  const auto saved = robot.secrets->values;
  for (const auto& refusal : cases) {
    robot.rig().web().next("/api/auth/login_skip",
                           [&](auto& reply) { reply.body = R"({"code": ")" + refusal.code + "\"}"; });
    robot.pressStart();
    robot.until([&] { return robot.sees(refusal.text); });
    robot.tap(refusal.button);
    EXPECT_EQ(robot.rig().exitCode(), 0) << refusal.code;
    // The same secrets after each refusal mean that the guest can still sign in once the cause has
    // gone.
    EXPECT_EQ(robot.secrets->values, saved) << refusal.code;
  }
}

TEST(WebLogin, APortalPlayerWhoseSkipFailsChoosesAgain) {
  ChannelRobot robot({.width = 568, .height = 320, .phone = true});
  robot.startAtPortal();
  // A failed web request, not a rejected key, and still a portal player gets the choice of
  // channels back at the next start.
  robot.rig().web().next("/api/auth/login_skip", [](auto& reply) { reply.status = 503; });
  robot.pressStart();
  robot.until([&] { return robot.sees("OK"); });
  robot.back();  // must not just close it
  EXPECT_EQ(robot.rig().exitCode(), 0);
  robot.pressStart();
  robot.until([&] { return robot.sees("Play as a guest"); });
}

}  // namespace
