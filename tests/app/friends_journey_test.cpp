/*
 * Two players become friends by a code and one whispers to the other, each in a client of its own.
 * The neighbour's test starts the veteran's as a second client, and the two meet through the
 * counters on the menu and the names on their screens. The veteran accepts, looks at the profile
 * and whispers; the neighbour then finds the friend and the whisper.
 */
#include "game/scenes/hud/hud_manager.h"
#include "protocol/messages/friend_messages.h"
#include "support/peer.h"
#include "support/robot/list_hand.h"
#include "support/second_client.h"
#include "support/town_robot.h"

namespace {

using Id = UIFileCID;

int news() { return int(HudManager::INSTANCE().GetHUDItem(HudItemId::FRIENDS)->NotiCount()); }

ListHand friends(Robot& robot) { return {robot, {Id::FriendMain, "ID_list_friend"}}; }

// Skipped in ordinary runs, since without the neighbour's request the third piece of news would
// not come.
TEST(FriendlyVeteran, DISABLED_AcceptsAndWhispers) {
  TownRobot robot;
  SecondClient::join(robot);
  robot.signIn("veteran");
  robot.until([] { return news() == 3; }, SecondClient::PATIENCE_MS);  // with the two that the account begins with
  robot.wait(300);
  robot.picture("somebody has asked");
  robot.open(Id::FriendMain);
  robot.tap(Id::FriendMain, "ID_tab_wish");
  robot.until([&] { return robot.sees("neighbour"); });
  robot.wait(300);
  robot.picture("request");
  friends(robot).tap("neighbour", "ID_btn_accept");
  robot.until([&] { return !robot.sees("neighbour"); });

  robot.tap(Id::FriendMain, "ID_tab_list");
  robot.wait(300);
  // The first tap on the row selects it and the second, below, opens the profile.
  friends(robot).tap("neighbour", "event_4");
  robot.wait(300);
  robot.picture("friends");
  friends(robot).tap("neighbour", "event_4");
  robot.until([&] { return robot.text(Id::UserInfo, "ID_pc_name") == "neighbour"; });
  robot.wait(300);
  robot.picture("profile");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::UserInfo); });

  friends(robot).tap("neighbour", "ID_btn_chat");
  robot.until([&] { return robot.isOpen(Id::ChattingInput); });
  robot.wait(300);
  robot.type("Welcome!");
  robot.key(13);
  robot.until([&] { return robot.sees("Welcome!"); });
  robot.picture("whispered");
}

TEST(FriendsJourney, TwoPlayersBecomeFriendsByACode) {
  TownRobot robot;
  // A bare peer asks the server for the veteran's code, so the neighbour can type it without any
  // help from the other client.
  const std::string code = Peer(robot.server, "veteran")
                               .ask<CPacket_MY_FRIEND_CODE_INFO_RES>(CPacket_MY_FRIEND_CODE_INFO_REQ{})
                               .m_wstrFriendCode;
  robot.signIn("neighbour");
  // The veteran may start before the request is sent, because the wait for news there has the long
  // patience.
  SecondClient veteran("FriendlyVeteran.DISABLED_AcceptsAndWhispers", robot);
  robot.open(Id::FriendMain);
  robot.wait(300);
  robot.picture("before");
  robot.tap(Id::FriendMain, "ID_btn_add");
  robot.until([&] { return robot.sees("Find a friend"); });
  robot.tap(Target::inPopup("ID_input_0"));
  robot.paste(code);
  robot.tap("Find");
  robot.until([&] { return robot.sees("veteran"); });
  robot.picture("found");
  robot.tap("Ask");
  // This tells that the request has reached the server, which the veteran's test is waiting for.
  robot.until([&] { return robot.sees("veteran now knows that you would like to be friends."); });
  robot.tap("Close");

  robot.until([] { return news() == 3; }, SecondClient::PATIENCE_MS);  // this account has two of its own, too
  robot.wait(300);
  friends(robot).reach("veteran");
  robot.picture("friends");
  robot.tap(Id::FriendMain, "btn_close");
  // Closing the list marks its news as seen, so the counter falls from 3 to 0.
  robot.until([&] { return news() == 0; });
  EXPECT_EQ(robot.hudSet(), HUDCID::HomeTown_Stage);
  // The whisper is the veteran's last act, so the chat counter is read after that client has
  // ended.
  veteran.awaitEnd();
  EXPECT_EQ(HudManager::INSTANCE().GetHUDItem(HudItemId::CHAT)->NotiCount(), 1);
  robot.wait(300);
  robot.picture("a whisper has come");
}

}  // namespace
