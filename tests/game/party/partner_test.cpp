/*
 * Chooses, changes and loses a partner through the robot's taps or by sending the request
 * directly, then compares what the client holds with what it shows. The partner is read from the
 * user's fellow model, from the wait rooms' storage and from the name on the screen, which have to
 * agree. Answers arrive later than the requests, so the tests wait before they read. Reading the
 * server's log also empties it, so each check covers only the messages since the last one.
 */
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/party/own_fellows.h"
#include "game/party/partner_screen.h"
#include "player/status_model.h"
#include "protocol/messages/fellow_messages.h"

namespace {

constexpr UIFileCID SCREEN = UIFileCID::FellowSwitching;
// Beginning and stopping a choice put the same pair of messages in the log. A confirmed choice
// differs by the notice that comes ahead of the response.
const std::string BEGINS = "SELECT_PARTNER_REQ SELECT_PARTNER_RES ", STOPS = BEGINS,
                  CHOOSES = "SELECT_PARTNER_REQ SELECT_PARTNER_NOTIFY SELECT_PARTNER_RES ";

struct Partner : OwnFellows {
  FellowSwitch_Main_UI& screen() { return *kv_WakeScreen<FellowSwitch_Main_UI>(SCREEN); }
  // This is whichever screen was opened last, so it is the picker only while a picker is open.
  kv_CoreLayerUI& picker() { return *kv_UIMgr::INST->ActivatedUIs().back(); }
  // Zero stands for no partner, since the model then returns no data.
  static std::uint32_t partner() {
    const CPartnerData* const known = kv_UserDB::FellowModel().GetPartnerData();
    return known ? known->m_PartnerData.m_FellowUID : 0;
  }
  // Null means that the wait rooms know no partner, so the tests use the pointer itself as the
  // answer.
  static CPartnerData* inWaitRooms() {
    return kv_SwitchingFellowStatStorage::INST().GetPartnerData(kv_UserDB::UserStatusModel().UID(), true);
  }
};

TEST_F(Partner, IsChosenThenChangedAndTheServerHearsOfEachStep) {
  open(SCREEN);
  EXPECT_FALSE(robot.sees(SCREEN, "group_fellow_stat"));
  robot.picture("nobody");
  press({SCREEN, "btn_target_change"});
  EXPECT_FALSE(robot.sees({picker(), "group_a"}));
  robot.back();
  robot.wait(300);
  // Drops what was logged so far, so that the next check begins with the picker opened below.
  robot.server.log();
  press({SCREEN, "btn_target_input"});
  choose(picker(), 5);
  robot.picture("select");
  press({picker(), "btn_confirm"});
  EXPECT_EQ(robot.server.log(), BEGINS + CHOOSES);
  EXPECT_EQ(partner(), uid(5));
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Tamsin");
  robot.picture("chosen");

  press({SCREEN, "btn_target_change"});
  choose(picker(), 1);
  robot.picture("change");
  press({picker(), "btn_close"});
  // The close button gives up the choice of 1: one pair of messages for opening the picker and one
  // for stopping.
  EXPECT_EQ(robot.server.log(), BEGINS + STOPS);
  press({SCREEN, "btn_target_change"});
  robot.back();
  robot.wait(300);
  // Leaving by the back button adds no second pair, unlike the close button, and the partner is
  // still 5.
  EXPECT_EQ(robot.server.log(), BEGINS);
  EXPECT_EQ(partner(), uid(5));

  press({SCREEN, "btn_target_change"});
  choose(picker(), 1);
  press({picker(), "btn_confirm"});
  EXPECT_EQ(partner(), uid(1));
  // Closing and reopening makes the screen take the name from the model again; the new login then
  // shows that the server has kept the choice.
  screen().close();
  open(SCREEN);
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Bram");
  ASSERT_TRUE(logIn(robot.server, "ann"));
  EXPECT_EQ(partner(), uid(1));
}

TEST_F(Partner, OthersOpenThePickerWithoutTheScreenAndHearOfTheChoice) {
  int choices = 0;
  // Waking the screen gives access to its picker without opening the screen itself, as the last
  // check of this test confirms.
  const auto select = [&] {
    screen().ActivateSelectFellowUI([&] { ++choices; });
    robot.wait(300);
  };
  select();
  robot.back();
  robot.wait(300);
  EXPECT_EQ(choices, 0);
  select();
  // Nothing is tapped in the list, so this confirms fellow 2, whom the picker has selected on
  // opening.
  press({picker(), "btn_confirm"});
  EXPECT_EQ(choices, 1);
  EXPECT_EQ(partner(), uid(2));
  EXPECT_FALSE(robot.isOpen(SCREEN));
}

TEST_F(Partner, TakesAFellowAndASecondOneToChange) {
  std::string buttons;
  // The body sees left as 4, 3, 2, 1, 0, and removes fellow left + 1 before it opens the screen.
  // With four, three or two fellows both buttons work (six pluses), with one only the input button
  // does (+-), and with none neither does (--), which gives "+++++++---".
  for (int left = 5; left-- > 0;) {
    robot.push(CPacket_DEL_FELLOW_RES{0, uid(left + 1)});
    open(SCREEN);
    for (const char* id : {"btn_target_input", "btn_target_change"})
      buttons += robot.control({SCREEN, id}).IsEnable() ? '+' : '-';
    if (left == 1) robot.picture("one");
    screen().close();
  }
  EXPECT_EQ(buttons, "+++++++---");
}

TEST_F(Partner, TheCountdownShowsOverThePickerEachTimeAnew) {
  // Zero is tried too, because the text must still show when no seconds are left. The second round
  // also proves that the countdown can start again after it was closed.
  for (const int seconds : {5, 0}) {
    screen().ActivateChangeFellowUI(fellow(1));
    robot.wait(300);
    screen().ActivateMissionStartRemainCount();
    screen().SetMissionStartRemainCount(seconds);
    robot.wait(50);
    const std::string text = "The mission begins in " + std::to_string(seconds) + " s";
    EXPECT_TRUE(robot.sees(text)) << text;
    robot.picture("countdown");
    screen().DeactivateChangeFellowUI();
    EXPECT_FALSE(screen().IsActivatedChangeFellowUI()) << "it fades, and the countdown would come back over it";
    robot.wait(300);
    EXPECT_FALSE(robot.sees(text));
    EXPECT_FALSE(screen().IsActivatedChangeFellowUI() || screen().IsActivatedMissionStartRemainTimeUI());
  }
}

TEST_F(Partner, WhoLeavesIsNoPartnerAnywhere) {
  FellowSwitch_Main_UI::SendPartnerChangeComplete(uid(2));
  robot.wait(100);
  ASSERT_TRUE(inWaitRooms());
  open(SCREEN);
  // Fellow 1 is not the partner, so this removal must leave the partner in place. Fellows 1 and 2
  // are also the whole party, which is why the formation is empty once both are gone.
  robot.push(CPacket_DEL_FELLOW_RES{0, uid(1)});
  EXPECT_TRUE(inWaitRooms());
  EXPECT_TRUE(robot.sees(SCREEN, "group_fellow_stat"));
  robot.push(CPacket_DEL_FELLOW_RES{0, uid(2)});
  robot.wait(100);
  EXPECT_FALSE(robot.sees(SCREEN, "group_fellow_stat"));
  EXPECT_FALSE(inWaitRooms());
  EXPECT_EQ(partner(), 0u);
  EXPECT_TRUE(kv_UserDB::FellowModel().CurrentFormationInfo()->empty());
}

TEST_F(Partner, ARefusedChoiceChangesNothingAndSaysWhy) {
  FellowSwitch_Main_UI::SendPartnerChangeComplete(uid(2));
  robot.wait(100);
  open(SCREEN);
  press({SCREEN, "btn_target_change"});
  choose(picker(), 5);
  // Only the server's account loses fellow 5. The client still lists it, so the refusal has to
  // come from the server, and the old partner must remain.
  std::erase_if(robot.account().m_vecFellow, [](const CFellowData& each) { return each.m_FellowUID == uid(5); });
  press({picker(), "btn_confirm"});
  EXPECT_TRUE(robot.sees("This fellow is not with you."));
  EXPECT_EQ(partner(), uid(2));
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Odile");
}

TEST_F(Partner, AChoiceStaysWhileOtherDataChangeAheadOfTheAnswer) {
  FellowSwitch_Main_UI::SendPartnerChangeComplete(uid(2));
  robot.wait(100);
  open(SCREEN);
  press({SCREEN, "btn_target_change"});
  choose(picker(), 5);
  // Has to come after the picker is opened, since opening sends a request of the same type, which
  // would be the one ignored.
  robot.server.next<CPacket_SELECT_PARTNER_REQ>().ignore();
  press({picker(), "btn_confirm"});
  // Makes the screen hear of a change in other data while the choice is still unanswered; the name
  // must not fall back to Odile.
  kv_UserDB::UserStatusModel().changed();
  robot.wait(100);
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Tamsin");
}

// The player may have left the page and come back before it.
TEST_F(Partner, ThePageFollowsALateNotice) {
  open(SCREEN);
  FellowSwitch_Main_UI::SendPartnerChangeComplete(uid(2));
  robot.wait(100);
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Odile");
}

// The server knows the choice, but its notice has been lost.
TEST_F(Partner, ANewLoginBringsTheOneThatTheServerHas) {
  FellowSwitch_Main_UI::SendPartnerChangeComplete(uid(2));
  robot.wait(100);
  open(SCREEN);
  // Changes the server's account without telling the client, so only the login can bring fellow 3
  // to the screen, the model and the wait rooms.
  robot.account().m_unPartnerUID = uid(3);
  ASSERT_TRUE(logIn(robot.server, "ann"));
  robot.wait(50);
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Tamsin");
  EXPECT_EQ(partner(), uid(3));
  EXPECT_EQ(inWaitRooms()->m_PartnerData.m_FellowUID, uid(3));
}

}  // namespace
