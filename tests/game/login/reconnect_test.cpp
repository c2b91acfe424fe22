/*
 * Breaks the connection of a client at awkward moments and checks where the player ends up: in the
 * same scene, before a question, or out of the game. The usual course is to script the sample
 * server or the web replies, drop the line, wait until the restore overlay reports that it is at
 * work, and wait again until it has stopped. Failures are scripted before the loss because the
 * client starts to reconnect by itself. The Reconnect fixture uses a developer login, while the
 * ChannelReconnect tests come in as guest, portal or operator players, whose restore also passes
 * through web requests.
 */
#include "game/battle/step_mission_play.h"
#include "game/login/invitation.h"
#include "game/login/login_helper.h"
#include "game/login/server_login.h"
#include "game/login/steps/step_login.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "platform/system/facts.h"
#include "player/fellows/fellow_model.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/login_session.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "protocol/web_answer.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/signing_robot.h"
#include "ui/screens/screen_part.h"
#include "ui/ui_mgr.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"

namespace {

using Overlay = Step_RestoreDisconnecting;

// The client still sees a real Scene, but one that reports no player entity, so a test can enter
// it without setting one up.
template <class Scene>
struct Empty final : Scene {
  kv_CoreEntity* Player() const override { return nullptr; }
};

struct Reconnect : testing::Test {
  Reconnect() { robot.signIn(); }

  // The old scene is left before the new one is entered. The returned reference lets the test ask
  // the scene later whether it is gone.
  template <class Scene>
  kv_Ref<Scene> enter() {
    const auto scene = kv_Make<Empty<Scene>>();
    robot.client().LeaveRunning();
    robot.client().EnterRunning(scene);
    return scene;
  }
  // Returns only once the overlay is at work. Without that wait, awaitReturn() could take the
  // moment before the loss is noticed for the end of the restore.
  void drop() {
    robot.server.dropAll();
    robot.until(Overlay::DoingRestoreDisconnecting);
  }
  // Call it after drop(). The end of the overlay is not enough, because a restore that leads home
  // goes on under the loading bar, so that is waited for as well.
  void awaitReturn() {
    robot.until([] { return !Overlay::DoingRestoreDisconnecting(); }, 20000);
    robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });  // on the way home
    EXPECT_TRUE(kv_NetworkUtil::PhysicalSocket().Connected());
    EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading());
  }
  // A pair of sizes to compare before and after a restore: a load that added to the old lists
  // instead of replacing them would change it. It is static so that tests outside the fixture can
  // use it too.
  static auto belongings() {
    return std::pair(kv_UserDB::ItemModel().GetWarehouse().size(), kv_UserDB::FellowModel().GetFellowNum());
  }

  SigningRobot robot{{.width = 568, .height = 320, .phone = true}};
};

TEST_F(Reconnect, ATownGoesOnAndHoldsNothingTwice) {
  const auto town = enter<Step_Hometown>();
  const auto before = belongings();
  const auto screen = kv_UIMgr::INST->CreateUI_Immediately<kv_CoreLayerUI>("None", UILayerGroup::TOP);
  kv_UIMgr::INST->Active(screen->GetID());
  // Stands for a request that is still waiting for its answer when the line drops. The restore has
  // to release it, or the screen would stay locked.
  const auto lock = kv_Make<kv_RequestLock>(*screen);
  lock->begin();
  drop();
  // A restore is already running, so a second one must be turned down.
  EXPECT_FALSE(kv_LoginSession()->TryRestoreDisconnect());
  awaitReturn();
  EXPECT_TRUE(screen->IsActivated());
  EXPECT_FALSE(lock->isHeld()) << "its answer will not come";
  EXPECT_FALSE(town->IsGone());
  EXPECT_EQ(belongings(), before);
}

TEST_F(Reconnect, SharedPlacesAreLeftAndAMissionAloneGoesOn) {
  // The first round takes the metropolis and the second a mission that is not played on the
  // virtual server. Both scenes must be gone after the restore.
  for (const bool isMission : {false, true}) {
    // One branch is converted by hand because the conditional operator finds no common type for
    // references to two different scenes.
    const kv_Ref<Step_CoreRunning> shared =
        isMission ? kv_Ref<Step_CoreRunning>(enter<Step_MissionPlay>()) : enter<Step_MetroPolis>();
    drop(), awaitReturn();
    EXPECT_TRUE(shared->IsGone());
  }

  // The same scene class, but now the virtual server plays the mission. CurrentSocket() is then
  // not the physical socket, so the loss pauses the play instead of ending it.
  const auto mission = enter<Step_MissionPlay>();
  vs_VirtualServer& server = vs_VirtualServer::INST();
  kv_NetworkUtil::SwitchVirtualServer();
  ASSERT_TRUE(server.CreateFromMission(MissionCID::names().value("bog_01"), 0, 0, 0));
  server.Start();
  server.MissionStage()->portals().waitFor(server.Player()->ID());
  drop();
  EXPECT_TRUE(server.IsPause());
  kv_MissionHelper::Send_Portal_Prepare(false, 1, 0);  // the next sector has loaded meanwhile
  awaitReturn();
  // The restore must lift the pause again and keep both the scene and the switch to the virtual
  // server.
  EXPECT_FALSE(server.IsPause() || mission->IsGone());
  EXPECT_NE(&kv_NetworkUtil::CurrentSocket(), &kv_NetworkUtil::PhysicalSocket());
}

TEST_F(Reconnect, AsksAfterFourAttempts) {
  // The refusals carry -10, -11, -12 and -13. The question shows the last one, #-13, which proves
  // that the client has used up four attempts before it asks.
  for (int attempt = 0; attempt < 4; ++attempt)
    robot.server.next<CPacket_LOGIN_REQ>().refuse<CPacket_LOGIN_RES>(-10 - attempt);
  drop();
  robot.until([&] { return robot.sees("The connection was lost.\nError Code : #-13"); }, 15000);
  robot.rig().draw();
  robot.wait(100);
  robot.picture("question");

  robot.server.stopListening();
  robot.tap("OK");
  // The old popup has to vanish first, or the next wait would be met by its OK button and not by
  // that of the second question.
  robot.until([&] { return !robot.sees("OK"); });
  robot.until([&] { return robot.sees("OK"); }, 15000);
  // The server listens again before the tap, so that the new round of attempts can succeed.
  robot.server.restart();
  robot.tap("OK");
  awaitReturn();
}

// It has accepted the connection, and that is all.
TEST_F(Reconnect, ASilentServerIsTriedAgainAndThenTold) {
  // A single unanswered version request must cost one attempt and no question: awaitReturn() taps
  // nothing.
  robot.server.next<CPacket_VERSION_REQ>().ignore();
  drop();
  awaitReturn();

  // Silence has to time out before the next attempt, unlike a refusal, so four silent logins are
  // given 60 seconds where four refusals had 15.
  for (int attempt = 0; attempt < 4; ++attempt) robot.server.next<CPacket_LOGIN_REQ>().ignore();
  drop();
  robot.wait(1000);
  robot.picture("silence");
  robot.until([&] { return robot.sees("The connection was lost."); }, 60000);
  robot.tap("OK");
  awaitReturn();
}

TEST_F(Reconnect, OnASlowLineOneListMayTakeLongerThanASilentServer) {
  // Pads one list to 200 entries, so that its answer alone takes long on the trickling line.
  auto& seen = robot.server.account("veteran").m_vecSeenGuide;
  while (seen.size() < 200) seen.push_back({});
  robot.server.trickle();
  // Throws away what was logged before the loss, so that the check at the end sees the restore
  // alone.
  robot.server.log();
  drop();
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); }, 100000);
  robot.server.trickle(false);
  const std::string log = robot.server.log();
  // The first and the last match are the same place when the name occurs once. A second
  // VERSION_REQ would mean that the client had given up a slow but living connection and begun
  // again.
  EXPECT_EQ(log.find("VERSION_REQ"), log.rfind("VERSION_REQ"));
}

TEST_F(Reconnect, EndsTheGameWithoutAWayToSignIn) {
  Overlay::reset();  // forgets the developer login
  drop();
  robot.until([&] { return robot.sees("The login has expired. Please start the game again."); });
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST_F(Reconnect, WithoutANetworkAsksAfterTwelveSecondsAndSendsNothing) {
  platform::setNetworkInterfaces(std::vector<platform::NetworkInterface>{});
  drop();
  robot.server.log();
  // Nothing may be asked for 11.5 seconds, and then the question has another 1.5 seconds to
  // appear, which puts it at about twelve.
  robot.wait(11500);
  EXPECT_FALSE(robot.sees("OK"));
  robot.until([&] { return robot.sees("The connection was lost."); }, 1500);
  // The log was emptied right after the loss, so this covers the whole wait: without a network
  // interface no request may go out.
  EXPECT_EQ(robot.server.log(), "");
  // The network has to be back before the tap, or the next round would run into the same question.
  platform::setNetworkInterfaces(std::vector<platform::NetworkInterface>{{"eth0", true}});
  robot.tap("OK");
  awaitReturn();
}

TEST_F(Reconnect, GoesOnAfterASecondLossInTheMiddleOfTheLoad) {
  const auto town = enter<Step_Hometown>();
  const auto before = belongings();
  // The second loss strikes when the restore asks for the fellows, with its load half done. The
  // load then has to be repeated, and equal belongings show that nothing was counted twice.
  robot.server.next<CPacket_FELLOW_INFO_REQ>().dropAfter();
  drop(), awaitReturn();
  EXPECT_FALSE(town->IsGone());
  EXPECT_EQ(belongings(), before);
}

TEST_F(Reconnect, GivesWayWhenTheServerEndsTheSession) {
  // The missing answer keeps the load from finishing, so the notice below arrives while the
  // restore is still under way.
  robot.server.next<CPacket_QUEST_INFO_REQ>().ignore();
  drop();
  robot.until(
      [] { return kv_NetworkUtil::LoadingMask() & ELOAD_STATE::ITEM && kv_NetworkUtil::PhysicalSocket().Connected(); });
  // The server ends the session on purpose here, so the client must tell the player instead of
  // trying again.
  robot.server.push("veteran", CPacket_DISCONNECT_NOTIFY{-32003});
  robot.until([&] { return robot.sees("You have logged in somewhere else."); });
  // This loss follows the notice and must not start another restore over the popup, whose OK ends
  // the game.
  robot.server.dropAll();
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST_F(Reconnect, DoesNotCoverThePopupOfAFailedFirstLoad) {
  // The fixture has already signed in, so the client is ended and started again to get a first
  // load that can fail.
  robot.end();
  robot.startAtLogin();
  robot.server.next<CPacket_USER_INFO_REQ>().refuse<CPacket_USER_INFO_RES>(-77);
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until([&] { return robot.sees("Error Code : #-77"); });
  robot.server.dropAll();
  robot.until([] { return !kv_NetworkUtil::PhysicalSocket().Connected(); });
  // The refused load already has its own popup, and the loss that follows must leave the word to
  // it.
  EXPECT_FALSE(Overlay::DoingRestoreDisconnecting());
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(FirstLogin, WhoeverWasRefusedTriesAgainThoughTheServerHasHungUp) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.startAtLogin();
  robot.submit("veteran", "wrong");
  robot.until([&] { return robot.sees("OK"); });
  // The server hangs up while the popup of the refusal is still open. The login screen has to
  // survive that, and the sign-in at the end needs a new connection.
  robot.server.dropAll();
  robot.until([] { return !kv_NetworkUtil::PhysicalSocket().Connected(); });
  robot.tap("OK");
  robot.wait(2000);
  robot.signIn();
}

TEST(FirstLogin, WhoeverHasNoNetworkIsNotToldThatTheServerIsAway) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.startAtLogin();
  // The server and the network are both gone, and the message must name the lost connection and
  // not the absent server.
  robot.server.stopListening();
  platform::setNetworkInterfaces(std::vector<platform::NetworkInterface>{});
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until([&] { return robot.sees("The connection was lost."); });
}

TEST(FirstLogin, ASilentServerIsToldAtEachStep) {
  // Each entry silences one later step of the first sign-in: the version check, the login, and the
  // quest request of the load.
  void (*const spoilers[])(SampleServer&) = {[](SampleServer& s) { s.next<CPacket_VERSION_REQ>().ignore(); },
                                             [](SampleServer& s) { s.next<CPacket_LOGIN_REQ>().ignore(); },
                                             [](SampleServer& s) { s.next<CPacket_QUEST_INFO_REQ>().ignore(); }};
  SigningRobot robot({.width = 568, .height = 320});
  for (const auto spoil : spoilers) {
    // OK ends the game in each round, so the next step needs a client that has been started anew.
    robot.end();
    robot.startAtLogin();
    spoil(robot.server);
    robot.submit("veteran", SampleServer::PASSWORD);
    robot.until([&] { return robot.sees("The server is being looked after. Please come back later."); }, 45000);
    robot.tap("OK");
    EXPECT_EQ(robot.rig().exitCode(), 0);
  }
}

// A guest has no scene to reconnect in until the first load is complete.
TEST(ChannelReconnect, ANetworkThatIsLostUnderTheLoadingScreenEndsInAPopup) {
  ChannelRobot robot({.phone = true});
  robot.startAsGuest();
  // Holds the first load open, so that the loading screen is still up when the network goes.
  robot.server.next<CPacket_QUEST_INFO_REQ>().ignore();
  robot.pressStart();
  robot.until([] { return qd_LoadingBarHelper::NowLoading() && kv_NetworkUtil::LoadingMask() != 0; });
  platform::setNetworkInterfaces(std::vector<platform::NetworkInterface>{});
  kv_NetworkUtil::PhysicalSocket().Close();  // as the heartbeat does, which lets loopback be
  // The socket was closed by hand, so the loss is reported by hand as well.
  kv_OnConnectionLost(*kv_LoginSession());
  robot.until([&] { return robot.sees("The connection was lost."); });
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(ChannelReconnect, APortalPlayerComesBackByTheKeyOrElseByThePortal) {
  ChannelRobot robot({.phone = true});
  robot.pressStart();
  robot.tap("Sign in with an account");
  robot.tap("Portal account");
  robot.comeBack(robot.visitPortal());
  robot.agreeToTerms();
  robot.until([&] { return robot.client().FindFromClass<Step_Hometown>() != nullptr; });
  // In the first round the saved key still works and no page may open. In the second the web
  // answers 001 to the key, so the portal's page must open exactly once.
  for (const bool hasExpired : {false, true}) {
    // Pages from earlier logins would spoil both the wait and the count below.
    robot.openedPages.clear();
    if (hasExpired)
      robot.rig().web().next("/api/auth/login_skip", [](auto& reply) { reply.body = R"({"code": "001"})"; });
    robot.server.dropAll();
    robot.until(Overlay::DoingRestoreDisconnecting);
    if (hasExpired) {
      robot.until([&] { return !robot.openedPages.empty(); }, 10000);
      robot.comeBack(robot.visitPortal());
    }
    robot.until([] { return !Overlay::DoingRestoreDisconnecting(); });
    EXPECT_TRUE(kv_NetworkUtil::PhysicalSocket().Connected());
    EXPECT_EQ(robot.openedPages.size(), hasExpired ? 1u : 0u);
  }
  // The login gained during the restore must also serve an ordinary start.
  robot.pressStart();
  robot.awaitLogin("portal");
}

// The key by which a portal player comes back has expired as well, so the portal's page opens.
static void loseServerAndKey(ChannelRobot& robot) {
  // Cleared first, because the wait below would otherwise be met by the page of the first login.
  robot.openedPages.clear();
  robot.rig().web().next("/api/auth/login_skip", [](auto& reply) { reply.body = R"({"code": "001"})"; });
  robot.server.dropAll();
  robot.until([&] { return !robot.openedPages.empty(); }, 10000);
}

TEST(ChannelReconnect, WhoComesBackFromThePortalWithoutALoginIsAskedAgain) {
  ChannelRobot robot({.phone = true});
  robot.startAtPortal();
  loseServerAndKey(robot);
  robot.comeBack();
  robot.until([&] { return robot.sees("The connection was lost.\nError Code : #1"); }, 5000);
  robot.rig().draw();
  robot.wait(100);
  robot.picture("back without a login");
  // The player now brings a login back from the portal, but the web request after it fails, so the
  // question has to come a second time.
  robot.rig().web().next("/api/user/is_ban", [](auto& reply) { reply.body = R"({"code": "500"})"; });
  robot.openedPages.clear();
  robot.tap("OK");
  robot.until([&] { return !robot.openedPages.empty(); });
  robot.comeBack(robot.visitPortal());
  // Gives a late loading cover time to show itself before the check that none lies over the
  // question.
  robot.wait(4000);
  EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading()) << "over the question";
  robot.tap("OK");
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); });
  EXPECT_FALSE(robot.sees("OK"));
}

TEST(ChannelReconnect, WhoComesBackFromThePortalToASilentServerIsAskedAgain) {
  ChannelRobot robot({.phone = true});
  robot.startAtPortal();
  loseServerAndKey(robot);
  // The portal's login succeeds and only the game server stays silent, so this question comes from
  // the wait for the version answer.
  robot.server.next<CPacket_VERSION_REQ>().ignore();
  robot.comeBack(robot.visitPortal());
  robot.until([] { return kv_NetworkUtil::PhysicalSocket().Connected(); });
  robot.wait(100);
  EXPECT_FALSE(robot.sees("OK")) << "it is being loaded";
  // The question counts as ready only when the loading cover has gone too.
  robot.until([&] { return robot.sees("OK") && !qd_LoadingBarHelper::NowSemiLoading(); }, 20000);
  robot.tap("OK");
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); }, 10000);
}

TEST(ChannelReconnect, AGuestFollowsAnInvitationWithTheSessionKey) {
  ChannelRobot robot({.phone = true});
  robot.startAsGuest();
  // Picks a server other than the connected one: the second of the list if the guest is on the
  // first, otherwise the first.
  const int host = qd_LoginHelper::ServerConnectID() == qd_LoginHelper::ServerList().at(0).m_ServerID
                       ? qd_LoginHelper::ServerList().at(1).m_ServerID
                       : qd_LoginHelper::ServerList().at(0).m_ServerID;
  // The target and the invitation flag are set before the logout, which sets the move to the other
  // server going.
  EtcHelper::setReConnectServerID(host);
  EtcHelper::setReConnectInvite(true);
  qd_LoginHelper::setLoginUserInfoRecvSucess(false);
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_LOGOUT_REQ{});
  robot.awaitLogin("guest1");
  EXPECT_EQ(qd_LoginHelper::ServerConnectID(), host);
}

TEST(ChannelReconnect, AGuestWhoseHostCannotBeReachedComesBack) {
  ChannelRobot robot({.phone = true});
  robot.startAsGuest();
  const auto& own = qd_LoginHelper::ServerList().at(0);
  // Nobody answers at port 1, so server 9 cannot be reached. Server 1 keeps the real port and has
  // a load of 0 against 90, which makes it the one to come back to. The reference own points into
  // the list being replaced, so its port is read while the argument is built and not afterwards.
  qd_LoginHelper::SetServerList(
      kv_WebValue(R"({"server_list": [{"SERVER_ID": 1, "SERVER_IP": "127.0.0.1", "PERCENT": 0, "SERVER_PORT": )" +
                  std::to_string(own.m_ServerPort) +
                  R"(}, {"SERVER_ID": 9, "SERVER_IP": "127.0.0.1", "PERCENT": 90, "SERVER_PORT": 1}]})"));
  EtcHelper::setReConnectServerID(9);
  EtcHelper::setReConnectInvite(true);
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_LOGOUT_REQ{});
  qd_LoadingBarHelper::StartLoading();
  robot.until(Overlay::DoingRestoreDisconnecting);
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); });
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_EQ(qd_LoginHelper::ServerConnectID(), 1);
  // A flag left standing would make the client treat a later login as part of the invitation.
  EXPECT_FALSE(EtcHelper::ReConnectInvite() || EtcHelper::InviteConnectLoginStep());
}

TEST(ChannelReconnect, AnOperatorsPlayerComesBackFromEveryInvitationThatFails) {
  // The invitation breaks one step later each time: at the operator's own sign-in, at the request
  // for the credential, at the web login, and at the connection to the game server.
  void (*const spoilers[])(ChannelRobot&) = {
      [](ChannelRobot& r) { r.kit.cancels = true, r.kit.isLoginStored = false; },
      [](ChannelRobot& r) {
        r.rig().web().next("/api/auth/get_nuv_credential", [](auto& reply) { reply.status = 503; });
      },
      [](ChannelRobot& r) { r.rig().web().next("/api/auth/nuv_login", [](auto& reply) { reply.status = 503; }); },
      [](ChannelRobot& r) { r.server.next<CPacket_VERSION_REQ>().dropBefore(); }};
  ChannelRobot robot({.phone = true}, {"use_nuv_login"});
  robot.server.add("ann", "veteran").m_bAcceptedTerms = true;
  // Ties the account to the viewer id that the operator's kit reports, so that its login leads to
  // ann.
  robot.server.account("ann").m_strViewerId = robot.kit.viewerId;
  robot.pressStart();
  robot.chooseChannel("Operator id");
  robot.awaitLogin("ann");
  for (const auto spoil : spoilers) {
    SCOPED_TRACE(&spoil - spoilers);
    spoil(robot);
    EtcHelper::setReConnectInvite(true);
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_LOGOUT_REQ{});
    qd_LoadingBarHelper::StartLoading();
    robot.until(Overlay::DoingRestoreDisconnecting);
    // Only the invitation is to be cancelled. The restore needs the kit to sign in again.
    robot.kit.cancels = false;
    robot.until([] { return !Overlay::DoingRestoreDisconnecting(); }, 20000);
    robot.awaitFreeInput();
    EXPECT_TRUE(kv_NetworkUtil::PhysicalSocket().Connected());
    EXPECT_FALSE(EtcHelper::ReConnectInvite() || EtcHelper::InviteConnectLoginStep());
  }
}

TEST(ChannelReconnect, AGuestSignsInWithTheSavedKeyAndKeepsItThroughEveryFailure) {
  ChannelRobot robot({.phone = true});
  robot.startAsGuest();
  const auto saved = robot.secrets->values;
  const auto before = Reconnect::belongings();
  const std::string firstSession = qd_LoginHelper::GameSessionKey();
  robot.server.dropAll();
  robot.until(Overlay::DoingRestoreDisconnecting);
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); });
  EXPECT_TRUE(robot.server->sessionOf("guest1"));
  // The saved key opens a new session and does not revive the old one.
  EXPECT_NE(qd_LoginHelper::GameSessionKey(), firstSession);
  EXPECT_EQ(Reconnect::belongings(), before);

  // One bad reply for each of four attempts: no JSON at all, a success without its payload, a
  // rejected key and a locked account. The question shows the last code, 006, as #6.
  for (const char* body : {"<html>", R"({"code": "000"})", R"({"code": "001"})", R"({"code": "006"})"})
    robot.rig().web().next("/api/auth/login_skip", [body](auto& reply) { reply.body = body; });
  robot.server.dropAll();
  robot.until([&] { return robot.sees("The connection was lost.\nError Code : #6"); }, 15000);
  robot.rig().draw();
  robot.wait(100);
  robot.picture("question");
  // Not even 001 may delete the key of a guest, though a portal player loses it.
  EXPECT_EQ(robot.secrets->values, saved);
  robot.tap("Cancel");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

}  // namespace
