#include "game/chat/chat_manager.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_metropolis.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/peer.h"
#include "support/robot/list_hand.h"
#include "support/town_robot.h"

namespace {

using Id = UIFileCID;

void goToCity(TownRobot& robot) {
  robot.tapNavi(NaviNodeId::HOME_TO_CITY);
  robot.until([&] {
    return Step_MetroPolis::running() && Step_MetroPolis::running()->World() && !qd_LoadingBarHelper::NowLoading() &&
           !robot.client().IsLock_Input();
  });
}

TEST(ChatJourney, ThePlayerReadsAndAnswersInTheCity) {
  TownRobot robot;
  robot.signIn();
  robot.wait(500);
  robot.picture("at home");
  goToCity(robot);
  Peer neighbour(robot.server, "neighbour");
  neighbour.ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  const auto hear = [&](const std::string& line) {
    neighbour.send(CPacket_CHAT_MESSAGE_REQ{line});
    robot.until([&] {
      const ChatLines& lines = Chatting_Mgr::INST().GetListUserIdMsg(0);
      return !lines.empty() && ChatMarkup::shown(lines.back()->strChatMessage) == line;
    });
  };
  hear("Good morning, everybody here");
  robot.wait(400);
  robot.picture("the box");
  ListHand box(robot, {Id::ChattingDefault, "list_chat_msg"});
  EXPECT_EQ(robot.text(box.row(0, "label_usermsg")), "Good morning, every...");

  box.tap(0);
  robot.until([&] { return robot.isOpen(Id::ChattingMain); });
  robot.wait(400);
  EXPECT_FALSE(robot.isOpen(Id::ChattingDefault));
  robot.tap(Id::ChattingMain, "btn_instant_chat");
  robot.wait(300);
  ListHand(robot, {Id::ChattingMain, "list_instant_chat"}).tap("Hello!");
  ListHand lines(robot, {Id::ChattingMain, "list_chat_msg_common"});
  robot.until([&] { return lines.texts().size() == 2; });
  robot.picture("said with a tap");
  EXPECT_EQ(neighbour.await<CPacket_CHAT_MESSAGE_RES>().m_wstrMessage, "Good morning, everybody here");
  EXPECT_EQ(neighbour.await<CPacket_CHAT_MESSAGE_RES>().m_wstrMessage, "Hello!");
  robot.tap(Id::ChattingMain, "btn_instant_chat");

  for (int i = 1; i <= 9; ++i) hear("It is " + std::to_string(i) + " o'clock");
  robot.wait(300);
  EXPECT_TRUE(robot.sees("It is 9 o'clock"));
  robot.tap(lines.row("It is 7 o'clock", "btn_label_userid"));
  robot.wait(300);
  robot.picture("a name is tapped");
  hear("It is late");
  robot.server.log();
  robot.tap("Make friends");
  robot.wait(300);
  EXPECT_NE(robot.server.log().find("FRIEND_CONTACT_REQ"), std::string::npos);
  robot.picture("asked");
}

}  // namespace
