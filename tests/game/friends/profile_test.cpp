/*
 * Opens the profile of other players and of the player's own character and checks what can be done
 * there: asking for a friendship and ending it, writing a comment, and listing coupons. Profiles
 * of others open through a request and its answer, the own one is filled from local data. Several
 * tests let another answer arrive while a question or an edit is still open, because the same
 * screen is then filled with somebody else.
 */
#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "game/friends/profile_screen.h"
#include "player/buff_models.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/online_robot.h"
#include "support/peer.h"
#include "support/robot/list_hand.h"
#include "ui/text/caret_manager.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto PROFILE = UIFileCID::UserInfo;

struct Profile : testing::Test {
  // Sends the request past the user interface, so it also works while a dialog covers the screen.
  // It returns once the name is shown.
  void look(const std::string& name) {
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_REQ{name});
    robot.until([&] { return robot.text(PROFILE, "ID_pc_name") == name; });
  }
  void lookAtMyself() {
    kv_UIMgr::INST->ckey_active<UserInfo_UI>(PROFILE, kv_UIMgr::INST, [](auto& profile) { profile.SetMyUserData(); });
    robot.until([&] { return robot.sees(PROFILE, "ID_my_comment"); });
    robot.wait(300);
  }
  void close() {
    robot.tap(PROFILE, "btn_close");
    robot.until([&] { return !robot.isOpen(PROFILE); });
  }
  // What the player writes instead, and whether that is sent.
  bool write(const std::string& comment) {
    lookAtMyself();
    // Drops what was logged before, so that only the requests caused by this edit are found.
    robot.server.log();
    robot.tap(PROFILE, "ID_my_comment");
    // Replaces the whole text, unlike type(), which goes through the input as a player does.
    kv_CaretManager::setCaretText(comment);
    // Closing ends the edit, and that is the moment when a changed comment is sent.
    close();
    robot.server.settle();
    return robot.server.log().find("USER_COMMENT_UPDATE_REQ") != std::string::npos;
  }

  OnlineRobot robot;
};

TEST_F(Profile, AsksSomebodyToBeAFriendAndEndsAFriendship) {
  Peer bob(robot.server, "bob", "neighbour");
  // Set before look(), since the answer carries it. The brace must be shown as written and not be
  // read as a colour.
  robot.server.account("bob").m_User.m_UserBasicInfo.m_wstrComment = "{#1Bring bread!";
  look("bob");
  robot.picture("stranger");
  EXPECT_TRUE(robot.sees("{#1Bring bread!"));
  EXPECT_FALSE(robot.sees(PROFILE, "btn_cash_history"));
  robot.tap("Be my friend");
  answerDialog(robot, "bob now knows that you would like to be friends.", "Close");
  // Bob accepts from his side, which must change the button in the profile that is already open
  // here.
  bob.ask<CPacket_FRIEND_CONTACT_CONFIRM_RES>(CPacket_FRIEND_CONTACT_CONFIRM_REQ{true, "ann"});
  robot.until([&] { return robot.sees("End friendship"); });
  robot.picture("friend");
  robot.tap("End friendship");
  // Cancelling keeps the friendship, so the same button can be tapped again right after.
  answerDialog(robot, "Remove bob from your friends?", "Cancel");
  robot.tap("End friendship");
  robot.until([&] { return robot.sees("Cancel"); });
  look("Hazel");  // a late answer: the question is still about bob
  robot.server.log();
  robot.tap("OK");
  robot.until([&] { return robot.server.log().find("FRIEND_REMOVE_RES") != std::string::npos; });
  // Bob's removal closes only Bob's profile, and by now Hazel's is shown.
  EXPECT_TRUE(robot.isOpen(PROFILE));
  look("bob");
  robot.until([&] { return robot.sees("Be my friend"); });
}

TEST_F(Profile, OpensFromTheChatOfASinglePlayerMissionToo) {
  const Peer bob(robot.server, "bob", "neighbour");
  // Play goes on without the real game server from here, yet the request for Bob's profile must
  // still be answered.
  kv_NetworkUtil::SwitchVirtualServer();
  Chatting_Mgr::INST().SetPushChattingMsg("bob", "hi", Chatting_Mgr::E_CHAT_TYPE_COMMON);
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE);
  robot.tap(ListHand(robot, {UIFileCID::ChattingMain, "list_chat_msg_common"}).row("hi", "btn_label_userid"));
  robot.tap("Look at");
  robot.until([&] { return robot.text(PROFILE, "ID_pc_name") == "bob"; });
}

TEST_F(Profile, TheOwnCommentIsSavedWhenItHasChanged) {
  EXPECT_FALSE(write("")) << "it cannot be emptied";
  EXPECT_TRUE(write("Up for a walk."));
  EXPECT_EQ(kv_UserDB::UserStatusModel().CloneUserData().m_wstrComment, "Up for a walk.");
  EXPECT_FALSE(write("Up for a walk."));
  EXPECT_FALSE(write("Good to meet you!")) << "that is what an empty one shows";
  // This one is stopped before anything is sent, and a popup says so. The last comment stays, as
  // the end of the test checks.
  EXPECT_FALSE(write("a grobble"));
  robot.until([&] { return robot.sees("Not saved"); });
  robot.picture("refused");
  robot.back();
  lookAtMyself();
  robot.picture("myself");
  EXPECT_EQ(robot.text(PROFILE, "ID_my_comment"), "Up for a walk.");
}

TEST_F(Profile, TheFirstCommentTakesThePlaceOfTheGreetingAndTypingGoesOnThere) {
  // An answer without a text leaves the own comment empty, so the field starts with the greeting.
  robot.push(CPacket_USER_COMMENT_UPDATE_RES{});
  std::string comment;
  // The first round must replace the greeting by "Hi"; the second must add to what is there and
  // give "Hi!".
  for (const char* const typed : {"Hi", "!"}) {
    lookAtMyself();
    robot.tap(PROFILE, "ID_my_comment");
    robot.type(typed);
    close();
    robot.server.settle();
    EXPECT_EQ(kv_UserDB::UserStatusModel().CloneUserData().m_wstrComment, comment += typed);
  }
}

TEST_F(Profile, AnotherOneTakesNothingFromWhoeverWasShown) {
  lookAtMyself();
  robot.tap(PROFILE, "ID_my_comment");
  kv_CaretManager::setCaretText("Up for a walk.");
  // The answer ends the edit. What was typed must be saved as the own comment and not be lost or
  // land on Hazel.
  look("Hazel");  // a late answer
  EXPECT_FALSE(kv_CaretManager::IsEditing());
  robot.server.settle();
  EXPECT_EQ(kv_UserDB::UserStatusModel().CloneUserData().m_wstrComment, "Up for a walk.");

  // Nothing of Hazel may remain: the comment becomes empty, and without a known class the
  // invitation is disabled.
  robot.push(CPacket_OTHER_USER_INFO_RES{0, false, {.m_wstrOtherUserName = "Moth"}});  // of an unknown class
  EXPECT_EQ(robot.text(PROFILE, "ID_user_comment"), "");
  EXPECT_FALSE(robot.control({PROFILE, "ID_btn_invite"}).IsEnable());
}

TEST_F(Profile, TheOwnCouponsAreListedWhileTheyRun) {
  const CouponCID evening = CouponCID(CouponCID::names().value("long_evening"));
  const auto setSeconds = [&](int left) { robot.push(CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{evening, left}}}); };
  // One day, one hour, one minute and five seconds, so the minute shown drops to 0 after a few
  // seconds.
  setSeconds(86400 + 3665);
  lookAtMyself();
  robot.tap(PROFILE, "btn_cash_history");
  robot.until([&] { return robot.sees("1 d 1 h 1 min"); });
  robot.picture("coupons");
  robot.until([&] { return robot.sees("1 d 1 h 0 min"); });
  ListHand(robot, {PROFILE, "list_history_coupon"}).tap("A long evening");
  robot.until([&] { return robot.sees("It ends in 1 d 1 h 0 min"); });
  robot.back();
  robot.until([&] { return !robot.sees("It ends in 1 d 1 h 0 min"); });
  setSeconds(1);
  robot.tap("OK");           // to the popup that warns of it
  // The time runs out long before this ends. The coupon must stay at zero and not count below it.
  robot.rig().step(125000);  // and the server's notice is late
  robot.until([&] { return robot.sees("0 d 0 h 0 min"); });
  // Only the server's notice takes the coupon off the list.
  setSeconds(0);
  robot.until([&] { return robot.sees("No coupon is in force."); });
  close();
  lookAtMyself();
  EXPECT_TRUE(robot.sees(PROFILE, "ID_pc_name")) << "it opens on the first tab again";
}

}  // namespace
