/*
 * Takes a player through both halves of the postbox: presents that are accepted in one run, and
 * letters that are ticked, locked, read, answered, written and deleted. The fixture owns a robot
 * with its own server; tests prepare the server's account, call open, and then compare what the
 * client holds with what the account holds. Several tests make the server delay, drop or refuse an
 * answer, and such an order has to be given before the tap that sends the request. Others tap
 * twice in quick succession, where the second tap must not do harm. The last two follow unfinished
 * letters from one opening of the window to the next.
 */
#include "data/enums/item_types.h"
#include "data/enums/screen_ids.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/gift_tile.h"
#include "game/mail/letter_screen.h"
#include "game/mail/mail_helper.h"
#include "game/mail/mailbox_screen.h"
#include "game/menu/navi_handler.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mail_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

struct Mailbox : testing::Test {
  Mailbox() {
    // The robot is a member and so is built before this body runs; zone and clock are set here,
    // still ahead of the sign-in. tzset makes the C library read TZ again, which is why the
    // destructor calls it too after unsetting the variable.
    setenv("TZ", "Asia/Tokyo", 1), tzset();  // where a day begins nine hours before UTC's
    // The presents below are dated by the real clock, so the server has to go by it as well.
    robot.server.date = [] { return int(std::time(nullptr)); };
  }
  ~Mailbox() override { unsetenv("TZ"), tzset(); }

  static int tokyoSeconds() { return int(std::time(nullptr)) + 9 * 3600; }  // as its clocks show them
  Account& account() { return robot.server.account("veteran"); }
  // Puts a present straight into the server's account, so the tests call it before open. UIDs
  // start at 5001, because the counter is raised before it is used. Sent ten seconds ago and kept
  // for three days, a present cannot expire while a test runs.
  void give(int type, int cid, int count) {
    account().m_vecPresent.push_back({.m_PresentUID = ++m_uid,
                                      .m_wstrMsg = "For you",
                                      .m_sPresentType = type,
                                      .m_PresentCID = cid,
                                      .m_nPresentCount = count,
                                      .m_nSendTime = tokyoSeconds() - 10,
                                      .m_nExpireTime = tokyoSeconds() + 3 * 24 * 3600});
  }
  void open() {
    robot.signIn();
    robot.server.settle();
    robot.open(Id::Postbox);
    robot.wait(300);
  }
  ListHand letters() { return {robot, {Id::Postbox, "list_mail"}}; }

  TownRobot robot{{.phone = true}};

 private:
  std::uint32_t m_uid = 5000;
};

TEST_F(Mailbox, AllPresentsAreTakenButThoseThatThereIsNoRoomFor) {
  account().m_vecPresent.clear();
  give(PresentType::Item, itemNamed("honey_jar"), 2);
  give(PresentType::Brem, 0, 70);
  for (int i = 0; i < 2; ++i) give(PresentType::Item, itemNamed("straw_hat"), 1);
  give(PresentType::FriendPoint, 0, 5);
  open();
  robot.picture("presents");
  // Changed in the server's account after the sign-in, so that some of the requests for presents
  // are refused while the run is under way.
  account().m_User.m_StatusInfo.m_sMaxItemSlotCount = 0;  // whatever needs a place is refused
  robot.tap(Id::Postbox, "btn_all_recv");
  robot.until([&] { return robot.sees("Your bag is full."); });
  robot.picture("refused");
  robot.tap("OK");
  // The two hats are the least that must stay. The exact number is left to the server: client and
  // account have to agree on it, and on the Brem that was taken before or after a refusal.
  EXPECT_GE(GiftBoxHelper::Presents().size(), 2u);
  EXPECT_EQ(GiftBoxHelper::Presents().size(), account().m_vecPresent.size());
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), account().m_User.m_StatusInfo.m_nBrem);
  account().m_User.m_StatusInfo.m_sMaxItemSlotCount = 100;
  robot.tap(Id::Postbox, "btn_all_recv");
  // With room again, a second run must take what the first one left, so a refusal may not be
  // remembered from one run to the next.
  robot.until([] { return GiftBoxHelper::Presents().empty(); });
  robot.wait(500);
  robot.picture("empty");
  robot.tap(Id::Postbox, "btn_close");
  robot.until([&] { return !robot.isOpen(Id::Postbox); });
}

// The first answer takes longer than the lock of its request. The second never comes.
TEST_F(Mailbox, WhatWasAskedForTwiceHasNotExpired) {
  account().m_vecPresent.clear();
  for (int i = 0; i < 3; ++i) give(PresentType::Brem, 0, 70);
  open();
  robot.server.next<CPacket_PRESENT_ACCEPT_REQ>().delay(6000);
  robot.tap(Id::Postbox, "btn_all_recv");
  // Fewer than three means that the late answer has arrived. Only now is the next order given, so
  // that it meets a later request and not the first one.
  robot.until([] { return GiftBoxHelper::Presents().size() < 3; });
  robot.server.next<CPacket_PRESENT_ACCEPT_REQ>().dropAfter();
  // The longer limit leaves time for the run to get over the answer that never comes.
  robot.until([] { return GiftBoxHelper::Presents().empty(); }, 30000);
  robot.wait(1000);
  robot.picture("all taken");
  EXPECT_TRUE(account().m_vecPresent.empty());
  // A present that was asked for again is no longer at the server, yet the player must not be told
  // that it has expired: no notice with an OK may be up.
  EXPECT_TRUE(robot.isOpen(Id::Postbox) && !robot.sees("OK"));
}

TEST_F(Mailbox, ADoubleTapTicksOrLocksALetterAndQuickTapsTickTwo) {
  open();
  robot.tap(Id::Postbox, "btn_mail_box");
  robot.until([] { return MailHelper::Letters().size() == 2; });
  robot.wait(300);
  // Both spots are worked out before the first tap, so that nothing the first tap changes can move
  // the second. The taps are 80 apart, and the longer wait afterwards keeps one pair from running
  // into the next.
  const auto tapTwice = [&](const Target& first, const Target& second) {
    const kv_Point spots[] = {middleOf(robot, first), middleOf(robot, second)};
    for (const kv_Point spot : spots) robot.tapAt(spot), robot.wait(80);
    robot.wait(500);
  };
  const Target box = letters().row(0, "btn_select_disablemark"), next = letters().row(1, "btn_select_disablemark");
  tapTwice(box, box);
  // Were both taps counted, the second would take the tick away again and leave 0.
  EXPECT_EQ(Postbox_UI::checkMailList().size(), 1u);
  robot.tap(letters().row(0, "btn_select_mail"));
  robot.wait(400);
  tapTwice(box, next);
  // Two taps just as quick, but on different rows, must both count. Whatever holds back a double
  // tap therefore has to look at the row and not at the time alone.
  EXPECT_EQ(Postbox_UI::checkMailList().size(), 2u);
  // Reading the log empties it, so the comparison below sees nothing but the lock's own messages.
  // A second tap that got through would add another pair.
  robot.server.log();
  const Target lock = letters().row(0, "btn_savemail_activation");
  tapTwice(lock, lock);
  EXPECT_TRUE(MailHelper::Letters().front().m_bIsLock);
  EXPECT_EQ(robot.server.log(), "MSG_LOCK_REQ MSG_LOCK_RES ");
}

TEST_F(Mailbox, LettersAreReadAnsweredKeptAndDeleted) {
  // Four friends, so that the last of them has to be looked for with btn_friend_next further down.
  for (const char* const name : {"trainer", "shopper", "beginner", "neighbour"})
    account().m_Contacts.m_vecFriend.push_back({name, FriendStatusType::Accept_Request});
  open();
  robot.tap(Id::Postbox, "btn_mail_box");
  robot.until([] { return MailHelper::Letters().size() == 2; });
  robot.wait(300);
  robot.picture("letters");
  letters().tap(1, "btn_read");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.wait(400);
  robot.picture("letter");
  robot.tap(Id::Postbox_Write, "btn_reply");
  robot.wait(300);
  robot.tap(Id::Postbox_Write, "label_letter_input");
  robot.type("I will be there!");
  robot.picture("answer");
  // The answer goes to somebody who has written to the player, so the refusal must be staged. This
  // code brings up the message awaited below.
  robot.server.next<CPacket_MSG_SEND_REQ>().refuse<CPacket_MSG_SEND_RES>(-32027);
  robot.tap(Id::Postbox_Write, "btn_sendmessage");
  robot.until([&] { return robot.sees("Nobody of that name is known here."); });
  robot.tap("OK");
  robot.wait(400);
  // A refused letter stays in its window, ready to be corrected and sent again.
  EXPECT_EQ(robot.text(Id::Postbox_Write, "label_letter_input"), "I will be there!");
  robot.tap(Id::Postbox_Write, "btn_return");
  robot.wait(300);
  // Returning from an answer leads back to the letter it belongs to and not out of the window.
  EXPECT_TRUE(robot.sees("A letter"));
  robot.tap(Id::Postbox_Write, "btn_reply");
  robot.tap(Id::Postbox_Write, "input_receiver");
  robot.tap(Id::Postbox_Write, "btn_return");
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });

  // One letter is locked and the other ticked, so the deletion has to take row 1 and leave row 0.
  letters().tap(0, "btn_savemail_activation");
  robot.until([] { return MailHelper::Letters().front().m_bIsLock; });
  letters().tap(1, "btn_select_disablemark");
  robot.wait(300);
  robot.picture("ticked");
  robot.tap(Id::Postbox, "btn_delete_mail");
  robot.tap("OK");
  robot.until([] { return MailHelper::Letters().size() == 1; });
  // The client's list is already shorter, but a fresh list from the server could bring the deleted
  // letter back. The test waits for the server to have dropped it and then counts the client's
  // letters again.
  MailHelper::MailInfoReq_OneMinuteCycle(60);
  robot.until([&] { return account().m_vecLetter.size() == 1; });
  EXPECT_EQ(MailHelper::Letters().size(), 1u);

  robot.wait(300);
  // A reference and not a copy, so its size follows what the server delivers later.
  const auto& delivered = robot.server.account("neighbour").m_vecLetter;
  const std::size_t before = delivered.size();
  robot.tap(Id::Postbox, "btn_new_mail");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.tap(Id::Postbox_Write, "btn_friend_list");
  robot.wait(300);
  robot.picture("friends");
  robot.back();
  // The back key closes the innermost thing first: the list of friends goes, the letter stays.
  EXPECT_FALSE(robot.sees(Id::Postbox_Write, "group_friend_list"));
  EXPECT_TRUE(robot.isOpen(Id::Postbox_Write));
  robot.tap(Id::Postbox_Write, "btn_friend_list");
  robot.tap(Id::Postbox_Write, "btn_friend_next");
  robot.tap("neighbour");
  robot.wait(300);
  robot.picture("to a friend");
  for (const char* const field : {"label_letter_title", "label_letter_input"}) {
    robot.tap(Id::Postbox_Write, field);
    robot.type("Hello");
  }
  // Taken while the button is still at rest. The loop below taps this bare point for as long as
  // the window is open, which a search for the button could not do once it fades.
  const kv_Point button = middleOf(robot, {Id::Postbox_Write, "btn_sendmessage"});
  robot.tap(Id::Postbox_Write, "btn_sendmessage");
  while (robot.isOpen(Id::Postbox_Write)) robot.tapAt(button);
  robot.server.settle();
  EXPECT_EQ(delivered.size(), before + 1) << "it takes taps while it fades out";
  robot.tap(Id::Postbox, "btn_new_mail");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  // A letter that has been sent is no draft any more, unlike one that was refused.
  EXPECT_EQ(robot.text(Id::Postbox_Write, "label_letter_title"), "");
}

TEST_F(Mailbox, ALetterThatWasBegunGoesOnUnlessThePlayerDropsIt) {
  open();
  // Opens a new letter and returns the text it starts with, which shows whether a draft was kept.
  // The postbox may be showing its presents, and then the button for a new letter is reached by
  // way of btn_mail_box.
  const auto write = [&] {
    if (!robot.sees(Id::Postbox, "btn_new_mail")) robot.tap(Id::Postbox, "btn_mail_box");
    robot.tap(Id::Postbox, "btn_new_mail");
    robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
    robot.wait(300);
    return robot.text(Id::Postbox_Write, "label_letter_input");
  };
  EXPECT_EQ(write(), "");
  robot.tap(Id::Postbox_Write, "label_letter_input");
  robot.type("Dear ");
  // Going to another field and back must leave the cursor behind what is there: "Dear " and
  // "friend" make "Dear friend".
  for (const char* const field : {"label_letter_title", "label_letter_input"}) robot.tap(Id::Postbox_Write, field);
  robot.type("friend");
  // Going to the root closes the window without a tap on any of its buttons; the draft has to
  // outlive that as it does the back key.
  NaviHandler::INSTANCE().OnUI_Root();
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  robot.open(Id::Postbox);
  robot.wait(300);
  EXPECT_EQ(write(), "Dear friend");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  EXPECT_EQ(write(), "Dear friend");
  // This button is the way to drop a draft, as the next opening shows. The back key keeps it.
  robot.tap(Id::Postbox_Write, "btn_return");
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  EXPECT_EQ(write(), "");

  for (const char* const field : {"input_receiver", "label_letter_title", "label_letter_input"}) {
    robot.tap(Id::Postbox_Write, field);
    robot.type("nobody");
  }
  // Delayed so that the refusal comes after the back key has closed the window; the text must
  // return to the drafts all the same.
  robot.server.next<CPacket_MSG_SEND_REQ>().delay(1500);
  robot.tap(Id::Postbox_Write, "btn_sendmessage");
  robot.back();
  robot.until([&] { return robot.sees("Nobody of that name is known here."); });
  robot.tap("OK"), robot.wait(400);
  EXPECT_EQ(write(), "nobody") << "it was refused after its window had closed";
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  letters().tap(1, "btn_read");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.wait(400);
  // The spot is looked up once, so the second tap falls on whatever the first one has put there.
  // After btn_reply that could be the button that sends, and after btn_return the one that leaves
  // the letter.
  const auto tapTwice = [&](const char* button) {
    const kv_Point spot = middleOf(robot, {Id::Postbox_Write, button});
    robot.tapAt(spot), robot.tapAt(spot);
    robot.wait(400);
  };
  tapTwice("btn_reply");
  EXPECT_FALSE(robot.sees("OK")) << "the second tap has sent it";
  EXPECT_EQ(robot.text(Id::Postbox_Write, "label_letter_input"), "") << "it was begun for somebody else";
  tapTwice("btn_return");
  EXPECT_TRUE(robot.isOpen(Id::Postbox_Write)) << "the second tap has dropped it";
  // The pair before went from the answer to the letter; a single tap now closes the window.
  robot.tap(Id::Postbox_Write, "btn_return");
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  EXPECT_EQ(write(), "nobody") << "it waited for the answer to end";
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  letters().tap(1, "btn_read");
  robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
  robot.tap(Id::Postbox_Write, "btn_return");
  robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  // Reading a letter and leaving it with btn_return must not count as dropping the draft, though
  // the same button does that in a new letter.
  EXPECT_EQ(write(), "nobody") << "another letter was read meanwhile";
  tapTwice("btn_friend_list");
  EXPECT_TRUE(robot.sees(Id::Postbox_Write, "group_friend_list")) << "the second tap has closed it";
}

TEST_F(Mailbox, EveryLetterThatWasBegunIsFoundAgain) {
  open();
  // Goes to the letter window directly and not through the postbox's buttons, because the receiver
  // is handed over with the call.
  const auto begun = [&](const std::string& receiver) {
    Postbox_Write_UI::write(receiver);
    robot.until([&] { return robot.isOpen(Id::Postbox_Write); });
    robot.wait(300);
    return robot.text(Id::Postbox_Write, "label_letter_input");
  };
  // The way out is a parameter, since it decides the draft's fate: the back key keeps it,
  // btn_return drops it.
  const auto leave = [&](const auto& way) {
    way();
    robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });
  };
  for (const std::string name : {"Osric", "Linnet", "Piers"}) {
    EXPECT_EQ(begun(name), "");
    robot.tap(Id::Postbox_Write, "label_letter_input");
    robot.type("Dear " + name);
    leave([&] { robot.back(); });
  }
  // Osric's letter is the oldest and is still found by his name. The others then come newest
  // first, Piers before Linnet. Each is dropped as it is left, so the last round finds none.
  for (const auto& [receiver, letter] :
       {std::pair("Osric", "Dear Osric"), {"", "Dear Piers"}, {"", "Dear Linnet"}, {"", ""}}) {
    EXPECT_EQ(begun(receiver), letter);
    leave([&] { robot.tap(Id::Postbox_Write, "btn_return"); });
  }
}

}  // namespace
