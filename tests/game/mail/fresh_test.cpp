/*
 * Plays a signed-in player who is interrupted in the postbox, and checks what the letter window
 * and the list of letters keep. Each test calls open first, which signs in and brings up the
 * letters; whatever a test puts into the account before that is there for the sign-in to find.
 * From then on the robot taps and types, and the expectations read texts, positions and open
 * windows back from the screen.
 */
#include "data/enums/screen_ids.h"
#include "game/mail/letter_screen.h"
#include "game/mail/mail_helper.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mailbox_screen.h"
#include "player/user_db.h"
#include "protocol/messages/mail_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {
using Id = UIFileCID;

struct Fresh : testing::Test {
  void open() {
    robot.signIn();
    robot.server.settle();
    robot.open(Id::Postbox);
    robot.wait(300);
    // Tapped just while it is enabled, so a postbox that comes up with this button disabled is
    // left as it is.
    if (robot.control({Id::Postbox, "btn_mail_box"}).IsEnable()) robot.tap(Id::Postbox, "btn_mail_box");
    robot.wait(300);
  }
  void write(const char* control, const char* text) {
    robot.tap(Id::Postbox_Write, control);
    robot.type(text);
  }
  ListHand letters() { return {robot, {Id::Postbox, "list_mail"}}; }
  Account& account() { return robot.server.account("veteran"); }
  TownRobot robot{{.phone = true}};
};

TEST_F(Fresh, ADraftForOneIsNoAnswerToAnother) {
  open();
  robot.tap(Id::Postbox, "btn_new_mail");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.wait(300);
  write("input_receiver", "shopper"), write("label_letter_title", "Secret"), write("label_letter_input", "Only for you");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  letters().tap(1, "btn_read");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.wait(400);
  // The answer is written in the same window that held the draft for shopper, whose text must not
  // turn up here.
  robot.tap(Id::Postbox_Write, "btn_reply");
  robot.wait(300);
  robot.picture("reply");
  printf("%s: %s\n", robot.text(Id::Postbox_Write, "input_receiver").c_str(), robot.text(Id::Postbox_Write, "label_letter_input").c_str());
  EXPECT_EQ(robot.text(Id::Postbox_Write, "label_letter_input"), "");
}

TEST_F(Fresh, ALetterThatIsRefusedAfterItsWindowHasClosed) {
  open();
  robot.tap(Id::Postbox, "btn_new_mail");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.wait(300);
  // The misspelt receiver is what gets the letter refused later on.
  write("input_receiver", "shoper"), write("label_letter_title", "Hello"), write("label_letter_input", "A long letter");
  // Held back for 1500 against the 300 waited below, so the refusal arrives when the window is
  // already closed.
  robot.server.next<CPacket_MSG_SEND_REQ>().delay(1500);
  robot.tap(Id::Postbox_Write, "btn_sendmessage");
  robot.wait(300);
  robot.back();
  robot.until([&] { return robot.sees("Nobody of that name is known here."); });
  robot.tap("OK"), robot.wait(400);
  robot.tap(Id::Postbox, "btn_new_mail");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.wait(400);
  EXPECT_EQ(robot.text(Id::Postbox_Write, "label_letter_input"), "A long letter");
}

TEST_F(Fresh, TheMinutesAnswerKeepsWhereThePlayerReads) {
  for (int i = 0; i < 40; ++i)
    account().m_vecLetter.push_back({{.m_MsgUID = 9000u + unsigned(i), .m_wstrName = "N", .m_wstrTitle = "T", .m_nSendTime = 1800000000}, "text"});
  open();
  letters().reach(20, "btn_read");
  // A list that is still gliding would give a position that is out of date at once.
  letters().awaitRest();
  const double before = letters().control().verticalScrollPosition();
  MailHelper::MailInfoReq_OneMinuteCycle(60);
  robot.server.settle();
  robot.wait(500);
  // Without this a list that never scrolled would pass the comparison with 0 on both sides.
  EXPECT_GT(before, 0);
  EXPECT_NEAR(letters().control().verticalScrollPosition(), before, 2);
}

TEST_F(Fresh, AMinutesAnswerUnderThePressedRow) {
  open();
  const Target read = letters().reach(1, "btn_read");
  // Press and release are separate so that the new list arrives while the row is held; the release
  // must still count as a tap on it.
  robot.press(read);
  MailHelper::MailInfoReq_OneMinuteCycle(60);
  robot.server.settle();
  robot.wait(100);
  robot.release();
  robot.wait(800);
  EXPECT_TRUE(robot.isOpen(Id::Postbox_Write));
}
}  // namespace
