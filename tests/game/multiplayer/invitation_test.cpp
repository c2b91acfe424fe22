/*
 * Plays invitations to a party mission from both ends: a peer as host creates a mission that names
 * the player as guest, and a robot answers through the icon and the window behind it. Accepting
 * may first lead through a question about the partner, then the host hears the result and the room
 * opens. The tests cover declining, a second host cutting in, leaving the place where the icon
 * shows, and a host on another server. The last one checks just the order of two messages.
 */
#include "game/login/invitation.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "game/login/server_login.h"
#include "game/multiplayer/invitation_screens.h"
#include "game/scenes/step_switching_screen.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/room_messages.h"
#include "protocol/web_answer.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/online_robot.h"
#include "support/peer.h"
#include "support/robot/middle.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto ICON = UIFileCID::MultiInvite, ROOM = UIFileCID::MultiReady;
const std::string CHOOSE_FIRST = "Nobody of yours goes along yet. Choose a partner first?",
                  GO_ALONE = "You have no fellow who could go along. Go alone?";

struct Invitations : testing::Test {
  // With a partner set, accepting leads straight to the room. Tests that want the question about a
  // partner take this one away again.
  Invitations() {
    Account& veteran = robot.server.account("veteran");
    veteran.m_unPartnerUID = veteran.m_vecFellow.front().m_FellowUID;
  }

  static void sendInvitation(Peer& host) {
    CPacket_CREATE_MISSION_V3_REQ request{.m_Mission = MissionCID::names().value("night_watch")};
    request.m_GuestFriendNameVec.push_back({"veteran"});
    host.send(request);
  }
  // An icon that is already open ends the wait at once, so a test that replaces a shown invitation
  // uses sendInvitation() and waits for the new host's name instead.
  void invite(Peer& host) {  // returns when the icon shows it
    sendInvitation(host);
    robot.until([&] { return robot.isOpen(ICON); });
    robot.wait(300);
  }
  void answer(const std::string& button) {
    robot.tap(ICON, "event_0");
    robot.wait(300);
    robot.tap(button);
    robot.wait(300);
  }
  void tapTwice(const std::string& button) {  // in a window that fades out, while the room is still on its way
    // The place is looked up before the first tap, because the second has to land on the same spot
    // even if the button has gone by then.
    const kv_Point place = middleOf(robot, button);
    robot.server.next<CPacket_MISSION_JOIN_V3_REQ>().delay(500);
    robot.tap(button);
    robot.tapAt(place);
    robot.wait(300);
  }
  void answerQuestion(const std::string& question, const std::string& button) {
    robot.until([&] { return robot.sees(question); });
    // The icon has to be closed by the time the question shows, so that the same invitation cannot
    // be answered a second time from there.
    EXPECT_FALSE(robot.isOpen(ICON));
    robot.tap(button);
    robot.wait(300);
  }
  void dismiss(std::uint32_t fellow) {
    // The target is fixed before the push: with three fellows it waits for two. An id that the
    // player does not have would leave the count as it is and the wait unfulfilled.
    const int others = kv_UserDB::FellowModel().GetFellowNum() - 1;
    robot.server.push("veteran", CPacket_DEL_FELLOW_RES{0, fellow});
    robot.until([&] { return kv_UserDB::FellowModel().GetFellowNum() == others; });
  }
  // Waits for the host's next result. The tests call it once for each answer they expect, so a
  // missing or surplus answer shows up here or in a later call.
  static bool hears(Peer& host) { return host.await<CPacket_HOST_RCV_INVITE_RESULT_RES>().m_bAccept; }
  void leaveRoom() {
    robot.until([&] { return robot.isOpen(ROOM); });
    // The room must still be there after the outstanding traffic and another half second, which
    // catches one that opens and closes again by itself.
    robot.server.settle();
    robot.wait(500);
    EXPECT_TRUE(robot.isOpen(ROOM));
    robot.back();
    robot.until([&] { return !robot.isOpen(ROOM); });
    robot.wait(300);
  }

  CityRobot robot;
};

// The host has become a friend since the login, so the first list does not know them.
TEST_F(Invitations, TellOfTheMissionAndOfTheHostAsSoonAsTheyAreKnown) {
  // This event belongs to a different mission, so its title must not appear on the invitation to
  // the night watch, which reads "Open at all times".
  robot.server->world().m_vecGameEvent = {{.m_sEventType = GameEventType::MULTI_MISSION,
                                           .m_EventCID = MissionCID::names().value("long_drought"),
                                           .m_nExpiredDate = SampleServer::DATE + 9000,
                                           .m_wstrTitle = "Another mission's"}};
  robot.signIn();
  Peer host(robot.server, "neighbour");
  robot.server.account("veteran").m_Contacts.m_vecFriend.push_back({"neighbour", FriendStatusType::Accept_Request});
  // Holding the friend list back for three seconds leaves time to see the window with the host's
  // name alone, before the host's own words arrive and fill it in.
  robot.server.next<CPacket_FRIEND_INFO_REQ>().delay(3000);
  invite(host);
  robot.picture("icon");
  robot.tap(ICON, "event_0");
  robot.wait(500);
  robot.picture("unknown host");
  EXPECT_TRUE(robot.sees("neighbour") && robot.sees("The night watch") && robot.sees("Open at all times"));
  EXPECT_FALSE(robot.sees("Two doors down."));
  // The two centres add up to the width of the view when the buttons lie evenly about its middle:
  // in a view 1000 wide, 300 and 700 would do. Two pixels are allowed for rounding.
  EXPECT_NEAR(middleOf(robot, "No, thanks").x + middleOf(robot, "I'm coming").x, kv_EngineINST->GetViewPort().width, 2);
  robot.until([&] { return robot.sees("Two doors down."); });
  robot.picture("known host");
}

TEST_F(Invitations, AreAnsweredOnceWhateverIsAskedBefore) {
  robot.signIn();
  Peer host(robot.server, "neighbour");
  invite(host);
  answer("No, thanks");
  EXPECT_FALSE(hears(host));
  EXPECT_FALSE(robot.isOpen(ICON));

  invite(host);
  robot.tap(ICON, "event_0");
  robot.wait(300);
  tapTwice("I'm coming");
  EXPECT_TRUE(hears(host));
  leaveRoom();
  EXPECT_EQ(TownRobot::hudSet(), HUDCID::HomeTown_Stage);

  // Without the partner but with other fellows left, accepting asks to choose one first. The host
  // hears nothing good until that is settled: both "Not now" and going back from the choice count
  // as a decline.
  dismiss(kv_UserDB::FellowModel().GetPartnerData()->m_PartnerData.m_FellowUID);
  invite(host);
  answer("I'm coming");
  answerQuestion(CHOOSE_FIRST, "Not now");
  EXPECT_FALSE(hears(host));
  invite(host);
  answer("I'm coming");
  answerQuestion(CHOOSE_FIRST, "OK");
  robot.back();  // from the choice
  robot.wait(500);
  EXPECT_FALSE(hears(host));

  // The loop runs over a copy of the map, since each dismissal changes the player's own. With no
  // fellow left the question becomes whether to go alone, and "OK" there does accept.
  for (const auto& [uid, fellow] : std::map(kv_UserDB::FellowModel().FellowInfos())) dismiss(uid);
  invite(host);
  answer("I'm coming");
  answerQuestion(GO_ALONE, "Not now");
  EXPECT_FALSE(hears(host));
  invite(host);
  answer("I'm coming");
  answerQuestion(GO_ALONE, "OK");
  EXPECT_TRUE(hears(host));
  leaveRoom();
}

TEST_F(Invitations, LeaveThePlayersPageAsItIsOrLeadAwayFromIt) {
  constexpr auto BAR = NaviNodeType::SideContainer;
  robot.signIn();
  Peer host(robot.server, "neighbour");
  for (const UIFileCID page : {UIFileCID::Costume, UIFileCID::Worldmap}) {
    // The second page starts from the root again, because the first round has ended in the town
    // with its page closed.
    robot.goToRoot();
    robot.open(page);
    // Both are read before the invitation comes, so that a decline can be compared with what the
    // page had set up itself.
    const int bar = TownRobot::activeNode(BAR);
    const int hud = TownRobot::hudSet();
    invite(host);
    answer("No, thanks");
    EXPECT_FALSE(hears(host));
    EXPECT_TRUE(robot.isOpen(page));
    EXPECT_EQ(TownRobot::activeNode(BAR), bar);
    EXPECT_EQ(TownRobot::hudSet(), hud);

    invite(host);
    answer("I'm coming");
    EXPECT_TRUE(hears(host));
    robot.until([&] { return robot.isOpen(ROOM); });
    // Accepting from a page must go to the room directly, without a step in between that would let
    // the town be seen.
    EXPECT_FALSE(kv_EngineINST->FindFromClass<Step_SwitchingScreen>()) << "the town shows before the room";
    leaveRoom();
    robot.wait(500);
    robot.picture("after the room");
    EXPECT_FALSE(robot.isOpen(page));
    EXPECT_EQ(TownRobot::activeNode(BAR), NaviNodeId::HOME_BAR);
    EXPECT_EQ(TownRobot::hudSet(), HUDCID::HomeTown_Stage);
  }
}

TEST_F(Invitations, AnAcceptedOneIsFollowedAlsoWhenAnotherComesBeforeThePartnerIsChosen) {
  // Set before the login, this undoes the fixture's partner, so that accepting stops at the
  // choice.
  robot.server.account("veteran").m_unPartnerUID = 0;
  robot.signIn();
  Peer first(robot.server, "neighbour"), second(robot.server, "Cyd", "veteran");
  invite(first);
  answer("I'm coming");
  answerQuestion(CHOOSE_FIRST, "OK");
  // The second invitation arrives while the partner for the first is still being chosen. Choosing
  // then accepts the first and declines the second, and the double tap must not disturb either
  // answer.
  invite(second);
  tapTwice("Choose");
  EXPECT_TRUE(hears(first));
  EXPECT_FALSE(hears(second));
  robot.until([&] { return robot.isOpen(ROOM); });
  EXPECT_FALSE(robot.isOpen(ICON));
  robot.wait(500);
  EXPECT_TRUE(robot.isOpen(ROOM));
  robot.picture("in the first room");

  // Accepting while in a room changes rooms: the first host is told that the player has left, and
  // the room shows the new host.
  invite(second);
  answer("I'm coming");
  EXPECT_TRUE(hears(second));
  EXPECT_EQ(first.await<CPacket_WAITINGROOM_USER_EXIT_NOTIFY>().m_UserUID, robot.server.account("veteran").uid());
  robot.until([&] { return robot.isOpen(ROOM) && robot.sees("Cyd"); });
  // An invitation that comes in a room and is not answered there outlives the leaving, and the
  // icon offers it again afterwards.
  invite(first);
  leaveRoom();
  EXPECT_TRUE(robot.sees(ICON, "event_0"));
  answer("No, thanks");
  EXPECT_FALSE(hears(first));
}

TEST_F(Invitations, AreDeclinedWhenAnotherTakesTheirPlaceOrThePlayerGoesAway) {
  robot.signIn();
  Peer first(robot.server, "neighbour"), second(robot.server, "Cyd", "veteran");
  invite(first);
  robot.tap(ICON, "event_0");
  robot.wait(300);
  // The place of the button is kept from the first host's window, for a tap that comes just after
  // the second host has taken it over. That tap must not accept for Cyd.
  const kv_Point yes = middleOf(robot, "I'm coming");
  sendInvitation(second);
  robot.until([&] { return robot.sees("Cyd"); });
  robot.tapAt(yes);
  EXPECT_FALSE(hears(first));
  robot.wait(500);
  EXPECT_TRUE(robot.sees("Cyd")) << "the tap was meant for the other host";
  robot.tap("No, thanks");
  EXPECT_FALSE(hears(second));
  robot.wait(300);
  // Left unanswered on purpose: going to the city has to decline it and close the icon.
  invite(second);
  robot.goToCity();
  EXPECT_FALSE(hears(second));
  EXPECT_FALSE(robot.isOpen(ICON));
}

// The sample has one server, which stands in for the host's.
TEST_F(Invitations, LeadToTheHostsServerOrEndAsALostConnection) {
  robot.signIn();
  // Server 7 leads back to the sample's own port, so changing to it succeeds. Server 8 has a port
  // on which the test expects no connection to come about.
  qd_LoginHelper::SetServerList(
      kv_WebValue(R"({"server_list": [{"SERVER_ID": 7, "SERVER_IP": "127.0.0.1", "PERCENT": 0, "SERVER_PORT": )" +
                  std::to_string(robot.server.port()) +
                  R"(}, {"SERVER_ID": 8, "SERVER_IP": "127.0.0.1", "PERCENT": 0, "SERVER_PORT": 1}]})"));
  Peer host(robot.server, "neighbour");
  const auto inviteFromElsewhere = [&](int server) {
    invite(host);
    // A real invitation is copied, given another server and pushed again. The icon is open
    // already, so the wait looks at the server number in the invitation and not at the icon.
    Invitation invitation = *kv_AwakeScreen<Multi_Invite>(ICON)->invitation();
    invitation.m_sidHostServer = server;
    robot.server.push("veteran", invitation);
    robot.until([&] { return kv_AwakeScreen<Multi_Invite>(ICON)->invitation()->m_sidHostServer == server; });
    robot.server.settle();
  };
  inviteFromElsewhere(7);
  robot.server.log();
  answer("I'm coming");
  std::string log;
  // The log is gathered piece by piece, since the join may turn up only in a later piece. The
  // order to keep is logging out of the old server, finishing the login on the new one, then
  // confirming the invitation.
  robot.until([&] { return (log += robot.server.log()).find("MISSION_JOIN_V3_REQ") != std::string::npos; });
  EXPECT_LT(log.find("LOGOUT_REQ"), log.find("LOADING_COMPLETE_RES"));
  EXPECT_LT(log.find("LOADING_COMPLETE_RES"), log.find("INVITE_GUEST_CONFIRM_RES"));
  EXPECT_EQ(qd_LoginHelper::ServerConnectID(), 7);
  robot.until([&] { return robot.sees("OK"); });  // who has logged out is no guest any more
  robot.wait(300);
  robot.picture("gone");
  robot.tap("OK");
  robot.wait(500);

  inviteFromElsewhere(8);
  robot.server.next<CPacket_LOGOUT_REQ>().ignore();  // nor does the old one hang up
  answer("I'm coming");
  robot.until([&] { return robot.sees("The server is being looked after. Please come back later."); }, 40000);
}

TEST(InvitationAccepted, IsConfirmedBeforeItsRoomIsJoined) {
  OnlineRobot robot({.width = 320, .height = 200});
  // With both messages ignored no reply comes back to set off further traffic, so the log can be
  // compared as a whole.
  robot.server.next<CPacket_INVITE_GUEST_CONFIRM_RES>().ignore();
  robot.server.next<CPacket_MISSION_JOIN_V3_REQ>().ignore();
  robot.server.settle();
  robot.server.log();
  EtcHelper::SetInviteInfo(1, 2, 3, 4, "bob");
  EtcHelper::InviteMultiMission();
  robot.server.settle();
  EXPECT_EQ(robot.server.log(), "INVITE_GUEST_CONFIRM_RES MISSION_JOIN_V3_REQ ");
}

}  // namespace
