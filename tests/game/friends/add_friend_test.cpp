/*
 * Finds somebody by a friend code in three pieces and asks them to be friends, with a second
 * player, bob, at the other end. enter() pastes a code and waits until typed() shows it spread
 * over the inputs; the tests then tap Find and look at the window, at bob's list or at the
 * server's log. They also hold the window to one question at a time and to the answers to its own
 * questions.
 */
#include "game/friends/add_friend_window.h"
#include "player/social/friend_model.h"
#include "protocol/messages/friend_messages.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/online_robot.h"
#include "support/peer.h"

namespace {

struct AddFriend : testing::Test {
  static Target field(int place) { return Target::inPopup("ID_input_" + std::to_string(place)); }
  std::string typed() {
    std::string all;
    // Each piece ends in a bar, so a short or empty one shows at its place, as in 12|QR|STUV|.
    for (const int place : {0, 1, 2}) all += robot.text(field(place)) + "|";
    return all;
  }
  void open(const std::string& ownCode) {
    AddFriendWindow::OpenAddWindow(ownCode);
    robot.until([&] { return robot.sees("Find a friend"); });
  }
  void enter(const std::string& code) {
    robot.tap(field(0));
    robot.paste(code);
    // Meant for twelve characters without dashes: below eight, substr would throw, and with dashes
    // the wait would not end.
    robot.until([&] { return typed() == code.substr(0, 4) + "|" + code.substr(4, 4) + "|" + code.substr(8) + "|"; });
  }
  // Gives 0 or 1 and not a count. Reading the log empties it, so the answer covers the time since
  // the last reading.
  int searches() {
    const std::string log = robot.server.log();
    return log.find("FRIEND_CODE_SEARCH_REQ") != std::string::npos;
  }

  // The order of these three matters: bob connects to the robot's server, and the code is then
  // asked of bob.
  OnlineRobot robot;
  Peer bob{robot.server, "bob", "neighbour"};
  const std::string code = bob.ask<CPacket_MY_FRIEND_CODE_INFO_RES>(CPacket_MY_FRIEND_CODE_INFO_REQ{}).m_wstrFriendCode;
};

TEST_F(AddFriend, SomebodyIsFoundByTheirCodeAndAsked) {
  open("AAAA-BBBB-CCCC");
  robot.picture("code");
  enter("ZZZZZZZZZZZZ");
  robot.tap("Find");
  answerDialog(robot, "Nobody was found for ZZZZZZZZZZZZ.", "Close");

  enter(code);
  robot.tap("Find");
  robot.until([&] { return robot.sees("bob"); });
  robot.picture("found");
  robot.tap("Ask");
  robot.until([&] { return robot.sees("bob now knows that you would like to be friends."); });
  robot.picture("asked");
  // This is bob's side of it: the robot plays ann, and her request stands last in the list as
  // newly received.
  const auto list = bob.await<CPacket_FRIEND_INFO_RES>();
  EXPECT_EQ(list.m_FreindListVec.back().m_wstrUserName, "ann");
  EXPECT_EQ(list.m_FreindListVec.back().m_usFriendStatus, std::uint32_t(FriendStatusType::Receive_Request_New));
  robot.tap("Close");
  robot.until([&] { return !AddFriendWindow::isOpen(); });
}

TEST_F(AddFriend, ASecondTapAsksNobodyAndALateAnswerBelongsToTheWindowThatAsked) {
  open("AAAA-BBBB-CCCC");
  enter(code);
  // The place is kept because the second tap must land on the same spot, whatever button is there
  // by then.
  const kv_Point place = robot.press("Find");
  robot.release();
  robot.wait(100);
  robot.tapAt(place);
  robot.until([&] { return robot.sees("bob"); });
  robot.wait(500);
  // Ask is still waiting to be tapped, so the second tap has not reached it.
  EXPECT_TRUE(robot.sees("Ask"));
  robot.back();
  robot.until([&] { return !AddFriendWindow::isOpen(); });

  // Once for a late answer that finds bob and once for one that finds nobody.
  for (const std::string& searched : {code, std::string("ZZZZZZZZZZZZ")}) {
    open("AAAA-BBBB-CCCC");
    enter(searched);
    // The answer takes longer than closing and opening again, so it arrives when a new window with
    // other letters is up. That window must show neither result.
    robot.server.next<CPacket_FRIEND_CODE_SEARCH_REQ>().delay(4000);
    robot.tap("Find");
    robot.back();
    robot.until([&] { return !AddFriendWindow::isOpen(); });
    open("AAAA-BBBB-CCCC");
    enter("YYYYYYYYYYYY");
    robot.tap("Find");  // one question at a time
    robot.wait(4000);
    EXPECT_TRUE(robot.sees("Find") && !robot.sees("Nobody was found for ."));
    robot.back();
    robot.until([&] { return !AddFriendWindow::isOpen(); });
  }
}

TEST_F(AddFriend, ThePastedCodeIsSpreadOverTheInputs) {
  open("");
  struct Case {
    int into;
    const char *text, *result;
  };
  // Each case starts from what the one before has left. Blanks and dashes are dropped and small
  // letters raised. What goes beyond the last input is lost, and inputs that the text does not
  // reach keep theirs: MNOPQR fills the first, puts QR into the second and leaves IJKL in the
  // third.
  for (const auto& [into, text, result] :
       {Case{0, " abcd-EFGH-1234\n", "ABCD|EFGH|1234|"}, Case{0, "ABCDEFGHIJKLMN", "ABCD|EFGH|IJKL|"},
        Case{0, "MNOPQR", "MNOP|QR|IJKL|"}, Case{2, "STUVWXYZ", "MNOP|QR|STUV|"}, Case{0, "12", "12|QR|STUV|"}}) {
    robot.tap(field(into));
    robot.paste(text);
    robot.wait(100);
    EXPECT_EQ(typed(), result) << text;
  }
  robot.server.log();
  robot.tap("Find");
  robot.wait(300);
  EXPECT_EQ(searches(), 0) << "a piece is missing";
  EXPECT_TRUE(robot.sees("Find"));
  robot.back();
  robot.until([&] { return !AddFriendWindow::isOpen(); });
}

TEST_F(AddFriend, TheOwnCodeFindsNobody) {
  // The own code is given with dashes and typed without them, and still has to be recognized. The
  // window answers by itself, so no search goes out.
  open("AAAA-BBBB-CCCC");
  enter("AAAABBBBCCCC");
  robot.server.log();
  robot.tap("Find");
  robot.until([&] { return robot.sees("This is your own code."); });
  EXPECT_EQ(searches(), 0);
}

}  // namespace
