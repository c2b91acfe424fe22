// Every way into the game, from the start of the client to the game server.

#include <atomic>
#include <thread>

#include "base/capabilities_helper.h"
#include "data/enums/screen_ids.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "platform/connections/http.h"
#include "protocol/messages/login_messages.h"
#include "protocol/web_answer.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/leavings.h"
#include "support/journeys/signing_robot.h"
#include "support/robot/middle.h"
#include "support/spoiled_replies.h"
#include "ui/ui_mgr.h"

namespace {

using namespace qd_LoginHelper;
using Channel = kv_LoginChannelType;
using Overlay = Step_RestoreDisconnecting;
using Texts = std::vector<std::string>;

// --- The roads. Each stops where the gates begin. ---

struct Traveller : ChannelRobot {
  // Whatever is not a PC is a phone, and iOS is a phone that is then switched over. Both accounts
  // have accepted the terms, so no road stops at their page. The operator's roads end at ann
  // because she is given the viewer id of the kit.
  Traveller(int system, const char* edition)
      : ChannelRobot({.width = 568, .height = 320, .phone = system != kv_PlatformType::PC}, {edition}) {
    if (system == kv_PlatformType::iOS) ScriptedPhone::becomeIOS();
    for (const char* name : {"ann", "portal"}) server.add(name, "veteran").m_bAcceptedTerms = true;
    server.account("ann").m_strViewerId = kit.viewerId;
  }

  // Has to be called while the keys are held. A login or a link can replace them, and a key that
  // was not noted is not searched for at the end.
  void noteKeys() { keys.insert(keys.end(), {GameSessionKey(), LoginSkipKey(), NUVHelper::GetOneTimeTokenID()}); }

  void passPortal() {
    // The visit has to come first, since it opens the page that is read next; declarators are
    // initialised from left to right.
    const std::string address = visitPortal(), page = openedPages.back();
    // The 7 is the length of "&state=". Both cuts run to the end of the text, so the state must be
    // the last parameter of the page, and the address is cut at its first equals sign: "?a=123"
    // gives "123".
    keys.insert(keys.end(), {page.substr(page.find("&state=") + 7), address.substr(address.find('=') + 1)});
    comeBack(address);
  }

  void playAsGuest() {
    // Player() is null, so this town runs without a character having been built.
    struct Town final : Step_Hometown {
      kv_CoreEntity* Player() const override { return nullptr; }
    };
    startAsGuest();
    client().LeaveRunning();
    client().EnterRunning(kv_Make<Town>());
  }

  void followSuggestion() {
    // The guest's keys are noted now because the link may replace them.
    noteKeys();
    // A failure here leaves only this helper; the calling test goes on.
    ASSERT_TRUE(OpenSuggestLogin());
    tap("Sign in");
  }

  // Waits for the button to vanish as well, so that a later wait for "OK" cannot take this popup
  // for the next one. With "OK" as the text, a popup with that button will do, whatever it says.
  void dismiss(const std::string& text) {
    until([&] { return sees(text); });
    tap("OK");
    until([&] { return !sees("OK"); });
  }

  // Returns only when the overlay is up. Without that wait awaitReturn() could find no
  // reconnection yet and take it for a finished one.
  void loseConnection() {
    awaitFreeInput();
    server.dropAll();
    until(Overlay::DoingRestoreDisconnecting);
  }

  void awaitReturn() {
    // The limit is raised because a reconnection may take several attempts.
    until([] { return !Overlay::DoingRestoreDisconnecting(); }, 20000);
    awaitFreeInput();
  }

  Texts keys;  // all that the client has held
};

void asGuest(Traveller& robot) { robot.startAsGuest(); }

void byPortalOnPc(Traveller& robot) {
  // On a PC the browser hands over the key on the command line, so the arguments must be set
  // before the client starts.
  robot.rig().arguments = {"--from-browser", robot.server->openSession("portal"), "2", "id"};
  robot.pressStart();
}

void byPortal(Traveller& robot) {
  robot.pressStart();
  robot.chooseChannel("Portal account");
  robot.passPortal();
}

void byOperatorOnPc(Traveller& robot) {
  std::string token;
  robot.startAtLogin();  // only so that time can pass
  platform::httpPost(robot.rig().web().address() + "/api/auth/get_nuv_credential", {{"viewer_id", "1234"}},
                     [&](auto& answer) { token = kv_WebAnswer(answer.body).payload()["onetime_token"].text(); });
  // The answer arrives in a callback that writes to a local variable, so this function must not go
  // on, or return, before it has come.
  robot.until([&] { return !token.empty(); });
  robot.rig().arguments = {"viewer_id=1234", "onetime_token=" + token};
  robot.pressStart();
}

void byOperator(Traveller& robot) {
  robot.pressStart();
  robot.chooseChannel("Operator id");
}

void linkedToPortal(Traveller& robot) {
  robot.playAsGuest();
  robot.followSuggestion();
  robot.passPortal();
  robot.dismiss("The account is linked.");
}

void linkedToOperator(Traveller& robot) {
  // ann already has the kit's first viewer id. With another one the operator's id belongs to no
  // account yet and can be linked to the guest.
  robot.kit.viewerId = "55";
  robot.playAsGuest();
  robot.followSuggestion();
  robot.tap("Link");
  robot.dismiss("The account is linked.");
}

constexpr int PC = kv_PlatformType::PC, ANDROID = kv_PlatformType::Android, IOS = kv_PlatformType::iOS;
constexpr const char *PORTAL = "use_pyx_login", *OPERATOR = "use_nuv_login";

// One way in and where it must end: travel drives the client up to the gates, account must own the
// key that the client then holds, and channel is what ChannelType() must say.
struct Road {
  const char* name;
  int system;
  const char* edition;
  void (*travel)(Traveller&);
  const char* account;
  int channel;
};
void PrintTo(const Road& road, std::ostream* out) { *out << road.name; }

// A link keeps the guest's account and changes its channel, which is why the last three rows
// expect guest1 with the channel of the portal or the operator.
const Road ROADS[] = {
    {"guest", ANDROID, PORTAL, asGuest, "guest1", Channel::GUEST},
    {"portal_pc", PC, PORTAL, byPortalOnPc, "portal", Channel::PYX},
    {"portal_android", ANDROID, PORTAL, byPortal, "portal", Channel::PYX},
    {"portal_ios", IOS, PORTAL, byPortal, "portal", Channel::PYX},
    {"operator_pc", PC, OPERATOR, byOperatorOnPc, "ann", Channel::NUV},
    {"operator_android", ANDROID, OPERATOR, byOperator, "ann", Channel::NUV},
    {"operator_ios", IOS, OPERATOR, byOperator, "ann", Channel::NUV},
    {"link_portal", ANDROID, PORTAL, linkedToPortal, "guest1", Channel::PYX},
    {"link_operator_android", ANDROID, OPERATOR, linkedToOperator, "guest1", Channel::NUV},
    {"link_operator_ios", IOS, OPERATOR, linkedToOperator, "guest1", Channel::NUV},
};

class EveryRoad : public testing::TestWithParam<Road> {};
INSTANTIATE_TEST_SUITE_P(LoginRoads, EveryRoad, testing::ValuesIn(ROADS));

TEST_P(EveryRoad, EndsWithTheAccountsKeyAtTheGameServerAndLeavesNoKeyBehind) {
  const Road& road = GetParam();
  Traveller robot(road.system, road.edition);
  Leavings leavings(robot);
  // Asks the server, not the client, whose key this is. An unknown key gives null and is reported
  // as "nobody". The keys are noted on each arrival, since a reconnection may bring new ones.
  const auto expectArrival = [&] {
    robot.awaitLogin(road.account);
    const std::string* const owner = robot.server->accountOfKey(GameSessionKey());
    EXPECT_EQ(owner ? *owner : "nobody", road.account);
    EXPECT_EQ(ChannelType(), road.channel);
    robot.noteKeys();
  };
  road.travel(robot);
  expectArrival();
  // Only the phones are sent through a lost connection. They have to come back by themselves,
  // without a popup, to the same account and channel.
  if (road.system != PC) {
    robot.loseConnection();
    robot.awaitReturn();
    EXPECT_FALSE(robot.sees("OK"));
    expectArrival();
  }
  leavings.expectNoneOf(robot.keys, robot.phone.takeLog());
}

TEST(LoginRoads, ADevelopersPasswordIsLeftNowhere) {
  SigningRobot robot({.width = 568, .height = 320});
  Leavings leavings(robot);
  robot.signIn();
  leavings.expectNoneOf({"sesame"});
}

TEST(LoginRoads, WhoeverStartsWithoutAPasswordIsAskedForIt) {
  SigningRobot robot;
  robot.startAtLogin();
  robot.submit("veteran", "");
  robot.until([&] { return robot.sees("Type the name of your account, and its password."); });
  robot.wait(300);
  robot.picture("asked");
  robot.tap("OK");
  robot.wait(2000);
  robot.signIn();
}

// The server ends the connection of whoever logs in twice on it.
TEST(LoginRoads, ASecondTapWhileTheServerIsSlowDoesNotLogInTwice) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.startAtLogin();
  // Both stages are slow on purpose. The taps below come at about 2500 and 5000: the first while
  // the version is held back until 3000, the second while the login is held back until 6000.
  robot.server.next<CPacket_VERSION_REQ>().delay(3000);
  robot.server.next<CPacket_LOGIN_REQ>().delay(3000);
  robot.submit("veteran", SampleServer::PASSWORD);
  const kv_Point start = middleOf(robot, SigningRobot::loginControl("btn_ok"));
  for (int tap = 0; tap < 2; ++tap) robot.wait(2500), robot.tapAt(start);
  robot.picture("waiting");
  robot.awaitArrival();
}

TEST(LoginRoads, ASecondTapWhileTheWebIsSlowDoesNotConnectTwice) {
  Traveller robot(PC, PORTAL);
  // The reply is held on another thread than the test's, hence the atomic flag.
  std::atomic<bool> isHeld = true;
  robot.rig().web().next("/api/provision/status", [&](auto&) {
    while (isHeld) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  });
  robot.rig().arguments = {"--from-browser", robot.server->openSession("portal"), "2", "id"};
  robot.startAtLogin();
  // The point is taken while the button can be found; the later taps go there whatever lies on
  // top.
  const kv_Point start = middleOf(robot, "Start");
  // Otherwise the waiting below would last until the held reply arrives, and it is this test that
  // lets it go.
  robot.rig().waitsForNetwork = false;
  robot.tapAt(start);
  robot.wait(2500);
  robot.tapAt(start);
  isHeld = false, robot.rig().waitsForNetwork = true;
  robot.awaitLogin("portal");
  // Each course through the gates ends with this request, so a second tap that had counted would
  // make it two.
  EXPECT_EQ(robot.rig().web().takePaths("/api/info/get_server_list").size(), 1u);
}

TEST(LoginRoads, AGuestWhoIsOfferedTheChoiceAgainKeepsTheAccount) {
  for (const char* const edition : {PORTAL, OPERATOR}) {
    SCOPED_TRACE(edition);
    Traveller robot(ANDROID, edition);
    robot.kit.viewerId = "55";
    robot.playAsGuest();
    const auto saved = robot.secrets->values;
    // Brings the choice up again for a guest who already plays. Choosing the guest once more must
    // leave the stored key as it is.
    kv_UIMgr::INST->ckey_active(UIFileCID::PrepareLogin);
    robot.tap("Play as a guest");
    robot.wait(500);
    EXPECT_EQ(robot.secrets->values, saved);

    kv_UIMgr::INST->ckey_active(UIFileCID::PrepareLogin);
    // This compares pointers, not texts. It works because edition is copied from the same
    // constants.
    robot.chooseChannel(edition == PORTAL ? "Portal account" : "Operator id");
    if (edition == PORTAL) robot.passPortal();
    robot.dismiss("The account is linked.");
    // Still the guest's account, now with another channel: it was linked and not replaced.
    EXPECT_EQ(robot.server.account("guest1").m_nChannel, edition == PORTAL ? Channel::PYX : Channel::NUV);
  }
}

// --- Failures beyond the gates' (gates_test.cpp) ---

TEST(LoginRoads, APhoneWhoseServerIsDownAsksAfterFourAttemptsAndRetries) {
  for (const auto& [edition, travel, path] : {std::tuple(PORTAL, &asGuest, "/api/auth/login_skip"),
                                              std::tuple(OPERATOR, &byOperator, "/api/auth/nuv_login")}) {
    SCOPED_TRACE(path);
    Traveller robot(ANDROID, edition);
    travel(robot);
    // The first login must be over before the paths are cleared, or its own request would be
    // counted among the attempts.
    robot.until(isLoginUserInfoRecvSucess);
    robot.rig().web().takePaths("");
    // Done before the connection is dropped, so that the first attempt cannot succeed either.
    robot.server.stopListening();
    robot.loseConnection();
    robot.until([&] { return robot.sees("OK"); }, 50000);
    // Each attempt logs in on the web anew before it tries the game server, so four attempts leave
    // four requests.
    EXPECT_EQ(robot.rig().web().takePaths(path).size(), 4u);
    // The server must be back before the tap, which starts the attempts again.
    robot.server.restart();
    robot.tap("OK");
    robot.awaitReturn();
    EXPECT_TRUE(robot.server->sessionOf(travel == asGuest ? "guest1" : "ann"));
  }
}

TEST(LoginRoads, AnOperatorsFailedReconnectionsEndInAQuestionThatCanBeAnswered) {
  Traveller robot(ANDROID, OPERATOR);
  byOperator(robot);
  robot.awaitLogin("ann");
  // Two failed logins, and then two that are stopped by the gates below, make up the four attempts
  // after which the client asks. The code is captured by value because the reply is used after the
  // loop has moved on.
  for (const std::string code : {"500", "005"})
    robot.rig().web().next("/api/auth/nuv_login", [code](auto& reply) { reply.body = R"({"code": ")" + code + "\"}"; });
  for (const char* gate : {"/api/maintenance/status", "/api/user/is_ban"})  // both say no
    robot.rig().web().next(gate, [](auto& reply) { reply.body = R"({"code": "000", "payload": {"message": "No"}})"; });
  robot.loseConnection();
  robot.until([&] { return robot.sees("The connection was lost."); }, 20000);
  // A loading display that stayed up could cover the question.
  EXPECT_FALSE(qd_LoadingBarHelper::NowLoading());
  robot.tap("OK");
  robot.awaitReturn();
  EXPECT_FALSE(robot.sees("OK"));
}

TEST(LoginRoads, TheEndOfTheServiceIsToldDuringAReconnectionToo) {
  Traveller robot(ANDROID, OPERATOR);
  byOperator(robot);
  robot.awaitLogin("ann");
  // Set while the player is in the game, so the client learns of it from the gates of its
  // reconnection.
  robot.settings.serviceType = 2;
  robot.loseConnection();
  // awaitReturn() would go on to wait for free input, but here a message is to come up instead.
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); }, 20000);
  robot.until([&] { return robot.sees("Thank you for playing."); });
  robot.wait(500);
  robot.tap("Quit");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(LoginRoads, NewTermsDuringAReconnectionEndInAQuestionThatCanBeAnswered) {
  Traveller robot(ANDROID, OPERATOR);
  byOperator(robot);
  robot.awaitLogin("ann");
  robot.server.account("ann").m_bAcceptedTerms = false;
  robot.loseConnection();
  robot.until([&] { return robot.sees("The connection was lost."); }, 30000);
  // The other answer to the question: OK tries again, Cancel ends the application.
  robot.tap("Cancel");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(LoginRoads, AGameServerThatIsDownOrRefusesTheKeyEndsInAPopup) {
  // The lambdas capture nothing, so they fit into an array of function pointers. The last one must
  // stay last: the others spoil one answer, while a server that stops listening stays down.
  void (*const spoilers[])(SampleServer&) = {
      [](SampleServer& s) { s.next<CPacket_VERSION_REQ>().dropBefore(); },
      [](SampleServer& s) { s.next<CPacket_LOGIN_CHECK_REQ>().dropBefore(); },
      [](SampleServer& s) { s.next<CPacket_LOGIN_CHECK_REQ>().refuse<CPacket_LOGIN_CHECK_RES>(-77); },
      [](SampleServer& s) { s.stopListening(); }};
  Traveller robot(ANDROID, PORTAL);
  robot.startAsGuest();
  const auto saved = robot.secrets->values;
  for (const auto spoil : spoilers) {
    // The running client is ended before the server is spoiled, so that the failure meets the next
    // start.
    robot.end();
    spoil(robot.server);
    robot.pressStart();
    robot.tap("OK");
    EXPECT_EQ(robot.rig().exitCode(), 0);
    // A refused key is not thrown away; the guest would lose the account with it.
    EXPECT_EQ(robot.secrets->values, saved);
  }
}

TEST(LoginRoads, EveryFailedCredentialLeavesTheChoiceOpen) {
  Traveller robot(ANDROID, OPERATOR);
  robot.pressStart();
  for (const auto& [name, spoil] : FAILURES) {
    SCOPED_TRACE(name);
    robot.rig().web().next("/api/auth/get_nuv_credential", spoil);
    // The client was started once, before the loop, so each round also shows that the failure
    // before it left the choice usable.
    robot.chooseChannel("Operator id");
    robot.dismiss("OK");
  }
  robot.chooseChannel("Operator id");
  robot.awaitLogin("ann");
}

TEST(LoginRoads, EveryFailedLoginAtTheOperatorEndsInAPopupThatExits) {
  Traveller robot(ANDROID, OPERATOR);
  for (const auto& [name, spoil] : FAILURES) {
    SCOPED_TRACE(name);
    robot.rig().web().next("/api/auth/nuv_login", spoil);
    // Starts the client anew in each round, because the popup of this failure ends it.
    byOperator(robot);
    robot.tap("OK");
    EXPECT_EQ(robot.rig().exitCode(), 0);
  }
}

TEST(LoginRoads, AGuestPlaysOnWithTheKeyAfterEveryFailedLink) {
  Traveller robot(ANDROID, OPERATOR);
  robot.playAsGuest();
  const auto saved = robot.secrets->values;
  // The second request is made only after a good credential, so the two paths fail at different
  // stages of the link.
  for (const char* path : {"/api/auth/get_nuv_credential", "/api/auth/nuv_link"})
    for (const auto& [name, spoil] : FAILURES) {
      SCOPED_TRACE(std::string(path) + ' ' + name);
      robot.rig().web().next(path, spoil);
      robot.followSuggestion();
      robot.tap("Link");
      robot.dismiss("OK");
      EXPECT_TRUE(IsGuestLogin() && !robot.rig().exitCode());
      EXPECT_EQ(robot.secrets->values, saved);
    }
  // After all the failed links the guest's key is put to use: the reconnection has to log in with
  // it.
  robot.loseConnection();
  robot.awaitReturn();
  EXPECT_TRUE(robot.server->sessionOf("guest1"));
}

}  // namespace
