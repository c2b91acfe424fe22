/*
 * Plays the chat through its screens, from the key that opens the input to whispers and the stop
 * for writing too often. In the first test the neighbour is a bare Peer that sends and awaits
 * packets. In the last one it is a second client, which runs the disabled test as its counterpart.
 * Those two keep in step by waiting for each other's lines, so a line changed in one has to be
 * changed in the other.
 */
#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "game/menu/hud_manager.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/second_client.h"
#include "support/journeys/speech_reader.h"
#include "support/peer.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "ui/text/caret_manager.h"

namespace {

using Id = UIFileCID;

// The key left of 1. While the player writes it is a letter.
void writeByKey(Robot& robot) {
  constexpr int CHAT_KEY = 192;
  const auto press = [&] { robot.key(CHAT_KEY), robot.wait(300); };
  press();
  robot.picture("to write");
  EXPECT_TRUE(robot.isOpen(Id::ChattingInput));
  press();
  // The second press was typed as a letter, so the input is still open.
  EXPECT_TRUE(robot.isOpen(Id::ChattingInput));
  // Once the edit has ended, the key works as a switch again, and the next press closes the input.
  kv_CaretManager::EndEdit();
  press();
  EXPECT_TRUE(robot.isOpen(Id::ChattingDefault) && !robot.isOpen(Id::ChattingInput));
}

TEST(ChatJourney, ThePlayerReadsAndAnswersInTheCity) {
  CityRobot robot;
  robot.signIn();
  robot.wait(500);
  robot.picture("at home");
  writeByKey(robot);
  robot.goToCity();
  writeByKey(robot);
  Peer neighbour(robot.server, "neighbour");
  neighbour.ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  // Sends a line as the neighbour and returns when it is the newest in list 0, so lines heard one
  // after another keep their order. The list may be empty before the first line, hence the test
  // before back(). Markup is resolved before the comparison.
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
  // The box cuts a long line: 19 of its 28 characters are kept, then the dots.
  EXPECT_EQ(robot.text(box.row(0, "label_usermsg")), "Good morning, every...");

  box.tap(0);
  robot.until([&] { return robot.isOpen(Id::ChattingMain); });
  robot.wait(400);
  EXPECT_FALSE(robot.isOpen(Id::ChattingDefault));
  robot.tap(Id::ChattingMain, "btn_instant_chat");
  robot.wait(300);
  ListHand(robot, {Id::ChattingMain, "list_instant_chat"}).tap("Hello!");
  ListHand lines(robot, {Id::ChattingMain, "list_chat_msg_common"});
  // The neighbour's line and the player's own.
  robot.until([&] { return lines.texts().size() == 2; });
  robot.picture("said with a tap");
  // The neighbour gets its own line back too, and first, so that has to be taken before the
  // player's.
  EXPECT_EQ(neighbour.await<CPacket_CHAT_MESSAGE_RES>().m_wstrMessage, "Good morning, everybody here");
  EXPECT_EQ(neighbour.await<CPacket_CHAT_MESSAGE_RES>().m_wstrMessage, "Hello!");
  robot.tap(Id::ChattingMain, "btn_instant_chat");

  for (int i = 1; i <= 9; ++i) hear("It is " + std::to_string(i) + " o'clock");
  robot.wait(300);
  // The newest of the nine lines is in view without any scrolling by the player.
  EXPECT_TRUE(robot.sees("It is 9 o'clock"));
  robot.tap(lines.row("It is 7 o'clock", "btn_label_userid"));
  robot.wait(300);
  robot.picture("a name is tapped");
  // A line that comes in while the menu of the name is open must not close it, as the next tap
  // needs it.
  hear("It is late");
  robot.server.log();
  robot.tap("Make friends");
  robot.wait(300);
  EXPECT_NE(robot.server.log().find("FRIEND_CONTACT_REQ"), std::string::npos);
  robot.picture("asked");
}

// --- Two players ---

std::string inTheBox(Robot& robot) {
  return robot.text(ListHand(robot, {Id::ChattingDefault, "list_chat_msg"}).row(0));
}

bool isSaidInABubble(const std::string& line) {
  return std::ranges::any_of(speechBubbles(), [&](const auto& bubble) { return bubble.second == line; });
}

void awaitLine(Robot& robot, const std::string& line) {
  // The line has to show in both places, a speech bubble and the first row of the box. find()
  // allows for other text beside it in that row.
  robot.until([&] { return isSaidInABubble(line) && inTheBox(robot).find(line) != std::string::npos; },
              SecondClient::PATIENCE_MS);
}

void openInput(CityRobot& robot) {
  robot.open(Id::ChattingMain);
  robot.tap(Id::ChattingMain, "btn_chat_input");
  robot.wait(300);
}

void write(Robot& robot, const std::string& line) {
  robot.type(line);
  robot.key(13);
}

// googletest skips a name that begins with DISABLED_ in a normal run. TwoPlayersTalkAndWhisper
// hands this one to its SecondClient by name, so the two names must match.
TEST(ChattingNeighbour, DISABLED_WhispersBack) {
  CityRobot robot;
  SecondClient::join(robot);
  robot.signIn("neighbour");
  robot.goToCity();
  awaitLine(robot, "Good morning!");
  robot.picture("good morning");
  robot.tap(ListHand(robot, {Id::ChattingDefault, "list_chat_msg"}).row(0));
  robot.until([&] { return robot.isOpen(Id::ChattingMain); });
  robot.wait(300);
  robot.tap(ListHand(robot, {Id::ChattingMain, "list_chat_msg_common"}).row("Good morning!", "btn_label_userid"));
  robot.wait(300);
  robot.tap("Whisper");
  robot.wait(300);
  // The input opened from the menu must already name the receiver before anything is written.
  EXPECT_EQ(robot.text(Id::ChattingInput, "talkwhisperuser_id"), "veteran");
  write(robot, "Psst, a fish!");
  robot.until([&] { return robot.sees("Psst, a fish!"); });
  robot.picture("whispered");
}

TEST(ChatJourney, TwoPlayersTalkAndWhisper) {
  CityRobot robot;
  robot.signIn();
  robot.goToCity();
  SecondClient neighbour("ChattingNeighbour.DISABLED_WhispersBack", robot);
  robot.awaitUser("neighbour");
  openInput(robot);
  write(robot, "Good morning!");
  robot.until([&] { return robot.sees("Good morning!"); });
  robot.picture("written");
  // awaitLine() reads the box of ChattingDefault, so the input is closed first.
  robot.tap(Id::ChattingInput, "btn_close");
  awaitLine(robot, "Good morning!");
  robot.wait(600);
  robot.picture("box and bubble");

  // The other side ends only after its whisper is on its own screen, so from here on the whisper
  // has been written.
  neighbour.awaitEnd();
  EXPECT_EQ(HudManager::INSTANCE().GetHUDItem(HudItemId::CHAT)->NotiCount(), 1);
  robot.wait(300);
  robot.picture("a whisper has come");

  openInput(robot);
  // Opening the chat has cleared the count.
  EXPECT_EQ(HudManager::INSTANCE().GetHUDItem(HudItemId::CHAT)->NotiCount(), 0);
  write(robot, "What a grobble!");
  robot.until([&] { return robot.sees("Not sent"); });
  robot.picture("refused");
  robot.tap("OK");
  robot.wait(300);
  robot.tap(Id::ChattingInput, "btn_instant_chat");
  robot.wait(300);
  robot.picture("phrases");
  const auto isStopped = [&] { return robot.sees("You can write again in 5 s."); };
  const ListHand phrases(robot, {Id::ChattingInput, "list_instant_chat"});
  // The two spots are measured once, before the loop, which then needs no further look at the
  // list. Taking turns between rows 0 and 2 avoids sending the same phrase twice in a row.
  const kv_Point spots[] = {middleOf(robot, phrases.row(0)), middleOf(robot, phrases.row(2))};
  // The loop ends with the notice or after 30 taps, and the check below tells which of the two it
  // was.
  for (int i = 0; i < 30 && !isStopped(); ++i) {
    robot.tapAt(spots[i % 2]);
    robot.wait(100);
  }
  EXPECT_TRUE(isStopped());
  robot.picture("stopped");
}

}  // namespace
