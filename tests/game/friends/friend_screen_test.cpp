/*
 * Drives the friend screen with a robot that taps, presses and reads labels against a test server.
 * A test first puts friends into the account with know(), then opens the screen, acts, and waits
 * until the rows have followed. Outcomes are checked on both sides: what the screen shows, and
 * what the account and the server's log hold afterwards. Several tests change the list while a
 * finger is down or a row is selected, since rows are reused for other people then.
 */
#include "game/friends/friend_screen.h"

#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "platform/input/clipboard.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "support/journeys/online_robot.h"
#include "support/robot/list_hand.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;
using Status = FriendStatusType;

// Lends the tiles of the last test a screen whose choice they can read, without the real screen
// behind it.
struct FriendChoiceStandIn final : kv_CoreLayerUI, FriendChoice {};

constexpr ScreenDef SCREENS[] = {
    {Id::MultiFriend, "media/ui/bin/test/friend_choice.ui.xml", UILayerGroup::TOP, makeScreen<FriendChoiceStandIn>}};

struct FriendScreen : testing::Test {
  FriendScreen() { know({{"Osric", Status::Accept_Request}, {"Edda", Status::Request}}); }

  // Replaces the whole list in the account. Call it before open(), so that the screen gets these
  // friends when it loads.
  void know(kv_List<Friendship> all) { robot.account().m_Contacts.m_vecFriend = std::move(all); }
  void open() {
    kv_UIMgr::INST->ckey_active(Id::FriendMain);
    // The label is filled only once the code has arrived, so this waits for the data and not just
    // for the window.
    robot.until([&] { return !robot.text(Id::FriendMain, "label_user_code").empty(); });
    robot.wait(500);
  }
  std::string close() {  // gives what the server has heard meanwhile
    // Reading the log also empties it. This first call drops what came before, and the last one
    // returns only what closing has caused.
    robot.server.log();
    robot.tap(Id::FriendMain, "btn_close");
    robot.until([&] { return !robot.isOpen(Id::FriendMain); });
    // Lets requests that were sent on closing arrive before the log is read.
    robot.server.settle();
    return robot.server.log();
  }
  std::string shown(const std::string& id) { return robot.text(Id::FriendMain, id); }
  std::vector<std::string> names() {
    std::vector<std::string> all;
    // Counts by the data behind the list and reads the name from each row, so a row that lags
    // behind its data shows up as a difference.
    for (int i = 0; i < list.control().DataProvider().length(); ++i)
      all.push_back(robot.text(list.row(i, "ID_pc_name")));
    return all;
  }
  int statusOf(const std::string& name) {
    const auto& all = robot.account().m_Contacts.m_vecFriend;
    // The name must be in the account, as the search result is used at once. Somebody rejected is
    // still found there, with the status Deleted.
    return std::ranges::find(all, name, &Friendship::m_strName)->m_nStatus;
  }

  OnlineRobot robot{{.screens = SCREENS}};
  // Declared after robot because it is built from it; members are initialised in the order of
  // their declaration.
  ListHand list{robot, {Id::FriendMain, "ID_list_friend"}};
};

TEST_F(FriendScreen, SortsEverybodyIntoTwoListsAndCountsWhatIsNewUntilItCloses) {
  // One entry for each status: two become friends and two become requests. Edda, whom the player
  // has asked, and the deleted Piers must appear in neither list.
  know({{"Maren", Status::Accept_Request_New},
        {"Osric", Status::Accept_Request},
        {"Fenn", Status::Receive_Request_New},
        {"Corin", Status::Receive_Request},
        {"Edda", Status::Request},
        {"Piers", Status::Deleted}});
  open();
  // Osric is online and comes before Maren, who was last seen three days ago, although the account
  // lists Maren first.
  robot.until([&] { return names() == std::vector<std::string>{"Osric", "Maren"}; });
  robot.picture("friends");
  // Two labels joined as text: one new friend and one new request, not eleven.
  EXPECT_EQ(shown("ID_list_alarm0") + shown("ID_wish_alarm0"), "11");
  EXPECT_EQ(shown("ID_friend_cnt"), "2");
  EXPECT_TRUE(robot.sees(list.row("Maren", "ID_mark_new")));
  EXPECT_FALSE(robot.sees(list.row("Osric", "ID_mark_new")));
  EXPECT_TRUE(robot.sees(list.row("Osric", "ID_group_online")));
  EXPECT_EQ(robot.text(list.row("Maren", "ID_lastlogintime")), "3 d ago");

  robot.tap(Id::FriendMain, "ID_tab_wish");
  robot.until([&] { return names() == std::vector<std::string>{"Corin", "Fenn"}; });
  robot.wait(300);
  robot.picture("requests");
  EXPECT_FALSE(robot.sees(Id::FriendMain, "ID_btn_add"));
  // Closing tells the server that the news was seen, which turns Maren from a new friend into a
  // plain one.
  EXPECT_NE(close().find("FRIEND_NOTICE_REQ"), std::string::npos);
  EXPECT_EQ(statusOf("Maren"), Status::Accept_Request);

  // Nothing is new the second time, so there is no alarm and closing sends no notice.
  open();
  EXPECT_FALSE(robot.sees(Id::FriendMain, "ID_list_alarm0"));
  EXPECT_EQ(names().size(), 2u) << "it still shows the requests";
  EXPECT_EQ(close().find("FRIEND_NOTICE_REQ"), std::string::npos);
}

TEST_F(FriendScreen, RequestsAreAnsweredWithOneTapAndProfilesOpenWithTwo) {
  // All three are still requests, so the list of friends is empty and shows its hint.
  know({{"Fenn", Status::Receive_Request}, {"Corin", Status::Receive_Request}, {"Maren", Status::Receive_Request}});
  open();
  robot.until([&] { return robot.sees("Nobody is here yet. Ask a friend for their code!"); });
  robot.picture("no friends");
  robot.tap(Id::FriendMain, "ID_tab_wish");
  robot.until([&] { return names().size() == 3; });
  list.tap("Corin", "ID_btn_accept");
  robot.until([&] { return names().size() == 2; });
  list.tap("Fenn", "ID_btn_reject");
  robot.until([&] { return names().size() == 1; });
  // The account keeps both: the accepted one as a new friend, the rejected one marked as deleted.
  EXPECT_EQ(statusOf("Corin"), Status::Accept_Request_New);
  EXPECT_EQ(statusOf("Fenn"), Status::Deleted);

  robot.tap(Id::FriendMain, "ID_tab_list");
  robot.until([&] { return names() == std::vector<std::string>{"Corin"}; });
  // Empties the log, so that a request found below could only come from the first tap on the row.
  robot.server.log();
  robot.tap(list.row("Corin", "event_4"));
  robot.wait(500);
  EXPECT_EQ(robot.server.log().find("OTHER_USER_INFO_REQ"), std::string::npos) << "this only selects";
  EXPECT_TRUE(robot.sees(list.row("Corin", "ID_select_bar")));
  robot.tap(list.row("Corin", "event_4"));
  robot.until([&] { return robot.isOpen(Id::UserInfo); });
  robot.wait(300);
  robot.picture("profile");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::UserInfo); });

  robot.tap(list.row("Corin", "ID_btn_chat"));
  robot.until([&] { return robot.text(Id::ChattingInput, "talkwhisperuser_id") == "Corin"; });
  robot.wait(300);
  robot.picture("whisper");
  // One tap is enough here, because Corin's row is still selected from before.
  robot.tap(list.row("Corin", "event_4"));
  robot.until([&] { return robot.isOpen(Id::UserInfo); });
}

TEST_F(FriendScreen, TheOwnCodeIsShownInGroupsAndCopiedWhole) {
  open();
  const std::string code = shown("label_user_code");
  auto& screen = *kv_UIMgr::INST->ckey_find<Friend_UI>(Id::FriendMain);
  robot.tap(Id::FriendMain, "ID_btn_add");
  robot.until([&] { return robot.sees("Find a friend"); });
  EXPECT_EQ(robot.text(Target::inPopup("ID_mycode")), code);
  robot.wait(300);
  robot.picture("add a friend");
  robot.back();
  robot.until([&] { return !robot.sees("Find a friend"); });

  robot.tap(Id::FriendMain, "btn_copy");
  robot.until([&] { return robot.sees("Your code was copied."); });
  // The label shows three groups of four with a dash between them. Skipping positions 4 and 9
  // gives the twelve letters back, and that is what the clipboard must hold.
  EXPECT_EQ(platform::clipboardText(), code.substr(0, 4) + code.substr(5, 4) + code.substr(10));
  // Thirteen letters leave a last group of one, exactly four get no dash at the end, and an empty
  // code stays empty.
  for (const auto& [raw, groups] : {std::pair{"ABCDEFGHIJKLM", "ABCD-EFGH-IJKL-M"}, {"ABCD", "ABCD"}, {"", ""}}) {
    screen.SetMyFriendCode(raw);
    EXPECT_EQ(screen.FindCustomId<kv_TextLabel>("label_user_code")->text(), groups);
  }
}

TEST_F(FriendScreen, TheRewardsForTheCodeShowHowManyHaveEnteredIt) {
  open();
  EXPECT_FALSE(robot.sees(Id::FriendMain, "ID_btn_input_friendcode"));
  kv_UIMgr::INST->ckey_find<Friend_UI>(Id::FriendMain)->useFriendCodeTab(true);
  // Set before the tap, so that the tab finds 15 when it opens.
  robot.account().m_Contacts.m_nCodeCount = 15;
  robot.tap(Id::FriendMain, "ID_btn_input_friendcode");
  robot.until([&] { return shown("label_progress_percent") == "15/30"; });
  robot.wait(300);
  robot.picture("rewards");
  const auto steps = [this](const std::string& id) {
    std::string all;
    for (int place = 1; place <= 5; ++place) {
      const std::string control = id + std::to_string(place);
      // The check images have no text, so whether they are visible is written as x or -. The other
      // controls give their label.
      all += (id == "image_check_0" ? robot.sees(Id::FriendMain, control) ? "x" : "-" : shown(control)) + "|";
    }
    return all;
  };
  EXPECT_EQ(steps("invite_num_0"), "1 brought|3 brought|10 brought|20 brought|30 brought|");
  EXPECT_EQ(steps("item_num_0"), "50|1|10|3|30|");
  // With 15 entered codes the steps at 1, 3 and 10 are reached, those at 20 and 30 are not.
  EXPECT_EQ(steps("image_check_0"), "x|x|x|-|-|");
  robot.tap(Id::FriendMain, "ID_tab_list");
  robot.until([&] { return names().size() == 1; });
  EXPECT_TRUE(robot.sees(Id::FriendMain, "ID_btn_input_friendcode"));
}

TEST_F(FriendScreen, AListThatComesWhileAFriendIsChosenLeavesThemUnderTheirName) {
  know({{"Osric", Status::Accept_Request}, {"Maren", Status::Accept_Request}});
  open();
  robot.until([&] { return names().size() == 2; });
  // The finger stays down on Maren's button while the new list arrives, and the spot is kept for a
  // later tap.
  const kv_Point spot = robot.press(list.row("Maren", "ID_btn_chat"));
  // Replaces two friends by a single one, who has no class, so the row must also cope without a
  // portrait's data.
  robot.push(
      CPacket_FRIEND_INFO_RES{.m_FreindListVec = {{.m_usFriendStatus = 5, .m_wstrUserName = "Nobody", .m_PCCID = 1}}});
  robot.wait(100);
  robot.release();
  robot.until([&] { return names() == std::vector<std::string>{"Nobody"}; });
  robot.picture("without a class");
  // The same spot as before. The button that was there must not open a chat with anyone.
  robot.tapAt(spot);
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(Id::ChattingInput)) << "nobody stands there any more";
}

TEST_F(FriendScreen, APressWhoseListMovesUpMeanwhileRefusesNobodyElse) {
  know({{"Fenn", Status::Receive_Request}, {"Corin", Status::Receive_Request}, {"Maren", Status::Receive_Request}});
  open();
  robot.tap(Id::FriendMain, "ID_tab_wish");
  robot.until([&] { return names().size() == 3; });
  const std::string first = names()[0], third = names()[2];
  // Holds the acceptance back for 400 ms, so the first row is still there when the second one is
  // pressed.
  robot.server.next<CPacket_FRIEND_CONTACT_CONFIRM_REQ>().delay(400);
  list.tap(first, "ID_btn_accept");
  // Row 1 is the second person now. Once the first has left, the third moves up into row 1, under
  // the finger, and letting go must not reject them.
  const kv_Point spot = robot.press(list.row(1, "ID_btn_reject"));
  robot.moveTo({spot.x + 24, spot.y});  // a finger that trembles: too far for a tap on the row, but not on its button
  robot.until([&] { return names().size() == 2; });
  robot.release();
  robot.wait(300);
  // A rejection sent by mistake would have reached the account by now, so the check cannot pass
  // merely by being early.
  robot.server.settle();
  EXPECT_EQ(statusOf(third), Status::Receive_Request);
}

TEST_F(FriendScreen, WhoeverIsChosenStaysSoWhenAnotherLeavesTheList) {
  know({{"Osric", Status::Accept_Request}, {"Maren", Status::Accept_Request}, {"Corin", Status::Accept_Request}});
  open();
  robot.until([&] { return names().size() == 3; });
  const std::string first = names()[0], second = names()[1], third = names()[2];
  robot.tap(list.row(second, "event_4"));
  robot.until([&] { return robot.sees(list.row(second, "ID_select_bar")); });
  // The selected person moves from row 1 to row 0. The selection has to follow the person and not
  // the index.
  robot.push(CPacket_FRIEND_REMOVE_RES{.m_wstrUserName = first});
  robot.until([&] { return names() == std::vector{second, third}; });
  robot.wait(100);
  EXPECT_TRUE(robot.sees(list.row(second, "ID_select_bar")));
  EXPECT_FALSE(robot.sees(list.row(third, "ID_select_bar")));
  // Now the selected one leaves and the third takes row 0. They must not inherit the selection.
  robot.push(CPacket_FRIEND_REMOVE_RES{.m_wstrUserName = second});
  robot.until([&] { return names() == std::vector{third}; });
  robot.wait(100);
  EXPECT_FALSE(robot.sees(list.row(third, "ID_select_bar"))) << "one tap would open the profile";
}

TEST_F(FriendScreen, WhoCanBeInvitedIsTickedAsTheScreenHasChosen) {
  auto& screen = *kv_WakeScreen<FriendChoiceStandIn>(Id::MultiFriend);
  kv_UIMgr::INST->ckey_active(Id::MultiFriend);
  const ListHand choice(robot, {Id::MultiFriend, "list_friends"});
  choice.control().setItemRendererClass<kv_TileFriendList>();
  const ClassCID witch = ClassCID::names().value("witch");
  using Row = kv_TileFriendList::Row;
  choice.control().DataProvider().Set(std::vector<Row>{
      {{.m_wstrUserName = "Maren", .m_sGender = 2, .m_nClass = witch, .m_sLevel = 57, .m_sClassLevel = 3}, 0},
      {{.m_wstrUserName = "N{#1obody", .m_wstrComment = "Good\r day\r!"}, 1}});
  // Holds the number given at the end of a row, so the second row is ticked and the first shows
  // the empty box.
  screen.m_arrSelectFriend = {1};
  robot.until([&] { return robot.sees(choice.row(1, "btn_check")); });
  robot.picture("choice");
  EXPECT_TRUE(robot.sees(choice.row(0, "btn_non_check")));
  EXPECT_EQ(robot.text(choice.row(0, "ID_PlayerLv1_1")), "Lv 57");
  // Maren has no comment, and the greeting stands in for it.
  EXPECT_EQ(robot.text(choice.row(0, "label_comment")), "Good to meet you!");
  // The brace and hash are part of the name and must not be taken for markup.
  EXPECT_EQ(robot.text(choice.row(1, "char_name")), "N{#1obody");
}

}  // namespace
