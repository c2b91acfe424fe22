/*
 * Plays logins against a sample server up to the arrival in the town, along with the ways they go
 * wrong: bad passwords, refused requests, lost connections, expired sessions and a move to another
 * server. The robot types and taps while its server answers, refuses or drops as told. A fault has
 * to be set up before the action that runs into it. Stored data outlives end(), so another start
 * of the same robot shows what was remembered.
 */
#include <filesystem>

#include "files/local_storage.h"
#include "game/login/invitation.h"
#include "game/login/login_helper.h"
#include "game/login/server_login.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/mail/login_bonus_screen.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/town/step_hometown.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "platform/system/facts.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "protocol/web_answer.h"
#include "support/journeys/signing_robot.h"
#include "support/journeys/town_robot.h"
#include "ui/ui_mgr.h"

namespace {

const RigOptions SMALL{.width = 568, .height = 320};
constexpr const char* SERVER_GONE = "The server is being looked after. Please come back later.";
constexpr const char* WRONG_PASSWORD = "The server does not know you by this name and password.";

// Searches the raw bytes of the files below the storage folder, so it finds a secret only where it
// lies in plain text. Entries that cannot be read count as empty. The tests call it after end().
bool isStored(SigningRobot& robot, std::string_view secret) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(robot.rig().folder() + "/storage"))
    if (platform::readFile(entry.path()).value_or("").find(secret) != std::string::npos) return true;
  return false;
}

TEST(LoginJourney, ADeveloperMistypesLogsInAndIsRemembered) {
  SigningRobot robot;
  robot.startAtLogin();
  robot.rig().draw();
  robot.tap("Start");  // with empty fields
  robot.until([&] { return robot.sees("Type the name of your account, and its password."); });
  robot.tap("OK");
  robot.wait(2000);
  // Empty fields are caught before anything is sent, so the server has nothing to log.
  EXPECT_EQ(robot.server.log(), "");

  robot.submit("veteran", "sesame");
  robot.until([&] { return robot.sees(WRONG_PASSWORD); });
  robot.wait(400);
  robot.picture("wrong password");
  robot.tap("OK");
  robot.wait(2000);
  EXPECT_FALSE(platform::isExiting());

  // Selecting the whole text first makes the new password replace what the field still holds.
  // Return then submits, without a tap on "Start".
  robot.tap(SigningRobot::loginControl("input_pw"));
  robot.edit({platform::EditKey::SelectAll});
  robot.type(SampleServer::PASSWORD);
  robot.key('\r');
  robot.awaitArrival();
  robot.picture("arrived");
  EXPECT_TRUE(qd_LoginHelper::isLoginUserInfoRecvSucess());
  EXPECT_EQ(kv_UserDB::UserStatusModel().UserName(), "veteran");
  EXPECT_TRUE(robot.client().FindFromClass<Step_Hometown>());
  EXPECT_EQ(Watch::lastLogLines().find("sesame"), std::string::npos);

  robot.end();
  EXPECT_TRUE(isStored(robot, "veteran"));
  EXPECT_FALSE(isStored(robot, "sesame"));
  robot.startAtLogin();
  robot.rig().draw();
  robot.wait(100);
  robot.picture("next start");
  // Nothing is typed in this run: name and password must come from what the previous one stored.
  robot.tap("Start");
  robot.awaitArrival();
}

TEST(LoginJourney, EverySampleAccountGetsIn) {
  SigningRobot robot(SMALL);
  for (const std::string account : {"new", "beginner", "neighbour"}) {
    robot.signIn(account);
    // The account "new" arrives without a user name; the other two are called like their accounts.
    EXPECT_EQ(kv_UserDB::UserStatusModel().UserName(), account == "new" ? "" : account);
    robot.end();
  }
}

// The guides of the town wait for the end of an open page.
TEST(LoginJourney, WithoutANetworkTheNewsAreNotLeftOpenUnseen) {
  SigningRobot robot(SMALL);
  robot.startAtLogin();
  platform::setNetworkInterfaces(std::vector<platform::NetworkInterface>{});
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  // Gives a page that opens late the time to show up, so the check below does not pass merely by
  // being early.
  robot.wait(500);
  EXPECT_FALSE(WebViewHelper::IsOpenWebView());
}

TEST(LoginJourney, APasswordThatWasStoredPlainlyMovesToTheSecrets) {
  SigningRobot robot(SMALL);
  robot.start();
  // Three runs follow each other: this one plants name and password in plain form, the second has
  // to move the password by starting alone, and the third signs in with nothing typed.
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_ID, 0, std::string("veteran"));
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_PW, 0, std::string(SampleServer::PASSWORD));
  robot.end();
  robot.startAtLogin();
  robot.end();
  EXPECT_FALSE(isStored(robot, "sesame"));
  robot.startAtLogin();
  robot.tap("Start");
  robot.awaitArrival();
}

TEST(LoginJourney, AServerThatIsDownIsToldAndTriedAgain) {
  SigningRobot robot(SMALL);
  robot.startAtLogin();
  robot.server.stopListening();
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until([&] { return robot.sees("The server is being looked after. Please come back later."); });
  // The server is back before the popup is closed, so the next attempt can reach it. Unlike the
  // failures in the next test, this one leaves the game running.
  robot.server.restart();
  robot.tap("OK");
  robot.wait(2000);
  robot.signIn();
}

TEST(LoginJourney, EveryOtherFailureEndsInAPopupThatExits) {
  // Each pair holds a fault to set up and the text it must lead to. Code -32001 has a sentence of
  // its own, while -77 is shown as a bare number. A dropped connection gives the same text at
  // login and at the end of loading.
  const std::pair<void (*)(SampleServer&), const char*> cases[] = {
      {[](SampleServer& s) { s.next<CPacket_VERSION_REQ>().refuse<CPacket_VERSION_RES>(-32001); },
       "This version of the game does not fit the server."},
      {[](SampleServer& s) { s.next<CPacket_USER_INFO_REQ>().refuse<CPacket_USER_INFO_RES>(-77); },
       "Error Code : #-77"},
      {[](SampleServer& s) { s.next<CPacket_LOGIN_REQ>().dropBefore(); }, SERVER_GONE},
      {[](SampleServer& s) { s.next<CPacket_LOADING_COMPLETE_REQ>().dropAfter(); }, SERVER_GONE},
  };
  SigningRobot robot(SMALL);
  for (const auto& [spoil, text] : cases) {
    robot.startAtLogin();
    // Stands between start and submit, so the fault is waiting when the login sends its requests.
    spoil(robot.server);
    robot.submit("veteran", SampleServer::PASSWORD);
    robot.until([&, text = text] { return robot.sees(text); });
    robot.tap("OK");
    EXPECT_EQ(robot.rig().exitCode(), 0) << text;
    robot.end();
  }
}

TEST(LoginJourney, APhoneThatTheServerSendsAwayDoesNotReconnect) {
  SigningRobot robot({.width = 568, .height = 320, .phone = true});
  robot.signIn();
  // Both packets are handled in the one step below, the reward before the dismissal. Five
  // different values show which field is read: index 4 can only come from the fourth.
  robot.server.push("veteran", CPacket_DAILY_LOGIN_REWARD_NOTIFY{1, 2, 3, 4, 5});
  robot.server.push("veteran", CPacket_DISCONNECT_NOTIFY{-32003});
  robot.step();
  EXPECT_TRUE(EtcHelper::RecvDailyFirst());
  EXPECT_EQ(EtcHelper::ContinueLoginRewardIndex(), 4);
  // A lost connection could start a reconnect; after the dismissal it must not, and the popup with
  // the reason has to remain.
  robot.server.dropAll();
  robot.wait(200);
  EXPECT_FALSE(Step_RestoreDisconnecting::DoingRestoreDisconnecting());
  EXPECT_TRUE(robot.sees("You have logged in somewhere else."));
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(LoginJourney, ALostConnectionIsToldOnceTheNewsAreRead) {
  constexpr int BAG_FULL = -29972;
  SigningRobot robot(SMALL);
  robot.signIn();
  // This popup is already open when the connection breaks, so the exit popup has to wait behind
  // it. The first "OK" closes only this one; the second, once the exit popup has come, ends the
  // game.
  PopupHelper::OpenErrorMsgPopup(BAG_FULL);
  robot.server.dropAll();
  robot.wait(500);
  EXPECT_FALSE(kv_UIMgr::_existApplicationExit());
  robot.tap("OK");
  EXPECT_FALSE(platform::isExiting());
  robot.until(kv_UIMgr::_existApplicationExit);
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(LoginJourney, AServerListThatRefusesTheSessionEndsTheSavedLogin) {
  SigningRobot robot(SMALL);
  robot.start();
  // Puts a saved login in place directly, then feeds in a server list answer that carries an error
  // code and a message in place of servers.
  qd_LoginHelper::setChannelType(kv_LoginChannelType::PYX);
  qd_LoginHelper::setLoginSkipKey("abc");
  qd_LoginHelper::SetToNuvLoggedIn();
  qd_LoginHelper::ON_SERVERLIST_OK(R"({"code": "001", "message": "Expired"})");
  robot.until([&] { return robot.sees("Expired"); });
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
  // Asked after a restart, so the checks concern what the next run begins with.
  robot.restart();
  EXPECT_FALSE(qd_LoginHelper::HasLoginSkipKey() || qd_LoginHelper::IsNuvLoggedIn());
  EXPECT_EQ(qd_LoginHelper::ChannelType(), kv_LoginChannelType::NONE);
}

TEST(LoginJourney, AnInvitationLeadsToTheHostsServerOnce) {
  SigningRobot robot(SMALL);
  robot.signIn();
  // Only server 7 has the sample server's port, so arriving proves that it was chosen. One id is a
  // number and the other a string, and the list must take both. The quote just before the raw
  // string's end belongs to the JSON and is closed after the port.
  qd_LoginHelper::SetServerList(kv_WebValue(
      R"({"server_list": [{"SERVER_ID": 1, "SERVER_IP": "127.0.0.1", "PERCENT": 0, "SERVER_PORT": 1},
                          {"SERVER_ID": "7", "SERVER_IP": "127.0.0.1", "PERCENT": 90, "SERVER_PORT": ")" +
      std::to_string(robot.server.port()) + "\"}]}"));
  // Target and invite flag are set before the logout goes out, because leaving the present server
  // is what leads on to the other one.
  const auto follow = [] {
    EtcHelper::setReConnectServerID(7);
    EtcHelper::setReConnectInvite(true);
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_LOGOUT_REQ{});
  };
  robot.server.log();
  follow();
  robot.awaitArrival();
  EXPECT_EQ(qd_LoginHelper::ServerConnectID(), 7);
  EXPECT_NE(robot.server.log().find("LOADING_COMPLETE_RES"), std::string::npos);

  // The host is no longer there, so after the message the guest must stand in the ordinary town
  // again, with its bar and its stage display.
  robot.until([&] { return robot.sees("They have left without you."); });
  robot.tap("OK");
  robot.wait(500);
  EXPECT_EQ(TownRobot::activeNode(NaviNodeType::SideContainer), NaviNodeId::HOME_BAR);
  EXPECT_EQ(TownRobot::hudSet(), int(HUDCID::HomeTown_Stage));
  robot.picture("back in the town");

  // Set up first, because follow sends at once. The second move loses its connection during
  // loading and must end in the message.
  robot.server.next<CPacket_LOADING_COMPLETE_REQ>().dropBefore();
  follow();
  robot.until([&] { return robot.sees(SERVER_GONE); });
}

}  // namespace
