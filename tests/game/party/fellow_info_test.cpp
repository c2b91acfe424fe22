/*
 * Tests the screen that shows the player's own fellows and sells more room for them. Most tests
 * work on a stage where packets can be pushed to the client and the server's next answer can be
 * delayed or refused. They follow a purchase from the question to the request and its answer, and
 * check that the screen takes input again whatever the answer was. The last one loses the
 * connection in a town.
 */
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/party/fellow_info_screen.h"
#include "game/party/own_fellows.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/middle.h"
#include "ui/lists/list_control.h"

namespace {

constexpr UIFileCID SCREEN = UIFileCID::FellowInfo;
// The refusal that the player reads as "You do not have enough crystals."
constexpr int TOO_POOR = -29971;
using Request = CPacket_UPGRADE_FELLOW_SLOT_REQ;
using Answer = CPacket_UPGRADE_FELLOW_SLOT_RES;

struct FellowInfo : OwnFellows {
  void reopen() { screen.close(), open(SCREEN); }
  // Writes the values into the server's account and tells the client the same. Both sides judge a
  // purchase, so different numbers would make the client ask for what the server does not grant.
  void setStorage(int size, int level, int cash) {
    auto& status = robot.account().m_User.m_StatusInfo;
    status.m_nCash = cash, status.m_sMaxFellowSlotCount = size, status.m_sFellowSlotLevel = level;
    const auto tell = [&](int type, int first, int second) {
      robot.push(CPacket_UPDATE_STATUS{.m_UserUID = robot.account().uid(),
                                       .m_usType = std::uint32_t(type),
                                       .m_nParam1 = first,
                                       .m_nParam2 = second});
    };
    tell(UpdateStatusType::Cash, cash, 0);
    // Size and level travel in one update, unlike the cash, which leaves the second parameter at
    // 0.
    tell(UpdateStatusType::MaxFellowSlot, size, level);
    robot.wait(50);
  }

  // Gives the log of what has passed since.
  std::string extend(const char* answer = "OK", const char* question = nullptr) {
    // Reading the log empties it, so this drops whatever came before the purchase.
    robot.server.log();
    press({SCREEN, "btn_extend"});
    if (question) EXPECT_TRUE(robot.sees(question)) << question;
    press(answer);
    return robot.server.log();
  }
  std::string room() { return robot.text(SCREEN, "btn_extend"); }
  // Taps the sort button and looks whether its text changes. A success therefore leaves the list
  // in another order.
  bool takesInput() {
    const std::string order = robot.text(SCREEN, "btn_sort");
    robot.tapAt(middleOf(robot, {SCREEN, "btn_sort"}));
    robot.wait(100);
    return robot.text(SCREEN, "btn_sort") != order;
  }

  // Opened with the fixture. The reference stays in use after reopen(), which closes and opens
  // this same screen.
  kv_CoreLayerUI& screen = open(SCREEN);
};

TEST_F(FellowInfo, EachTabTellsAboutTheChosenOne) {
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Odile");
  choose(screen, 1);
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Bram");
  robot.picture("role");
  press({SCREEN, "btn_tab02.btn_category"});
  EXPECT_EQ(robot.text(SCREEN, "skin_stat.label_itembonus_hp").substr(0, 2), "(+");
  robot.picture("stats");
  press({SCREEN, "btn_tab03.btn_category"});
  choose(screen, 5);
  robot.picture("skills");
}

TEST_F(FellowInfo, TheSkillsStayWhereThePlayerReadsWhenMoneyOrEnergyChanges) {
  press({SCREEN, "btn_tab03.btn_category"});
  const kv_ListControl& skills = ListHand(robot, {SCREEN, "list_skill"}).control();
  robot.drag({SCREEN, "list_skill"}, {-250, 0});
  robot.wait(1500);
  const double second = skills.horizontalScrollPosition();
  EXPECT_GT(second, 0);
  // The push refreshes the open screen, and this must not move the list; another fellow, however,
  // starts at the beginning again.
  setStorage(20, 1, 77);
  EXPECT_EQ(skills.horizontalScrollPosition(), second);
  choose(screen, 5);
  EXPECT_EQ(skills.horizontalScrollPosition(), 0);
}

TEST_F(FellowInfo, WithoutAFellowItIsDarkUntilOneHasCome) {
  // Copied before he is deleted, because he is sent back at the end.
  const CFellowData bram = *fellow(1);
  robot.push(CPacket_DEL_FELLOW_RES{0, uid(2)});
  robot.wait(50);
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Tamsin") << "the first of those who are left";
  // Number 2 is already gone and is deleted once more, which must do no harm.
  for (int i = 1; i <= 5; ++i) robot.push(CPacket_DEL_FELLOW_RES{0, uid(i)});
  robot.wait(50);
  EXPECT_EQ(room(), "0/20");
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "");
  robot.picture("nobody");
  robot.push(CPacket_ADD_FELLOW_RES{0, bram});
  robot.wait(50);
  EXPECT_EQ(robot.text(SCREEN, "label_name"), "Bram");
  robot.picture("somebody");
}

TEST_F(FellowInfo, MoreRoomIsBoughtLevelByLevel) {
  setStorage(3, 0, 30);
  EXPECT_EQ(room(), "3/3");  // of five
  EXPECT_EQ(extend("Cancel", "Room for 5 more fellows costs 10 crystals. Buy it?"), "");
  // The first purchase takes 10 of the 30 crystals and raises 3 places to 8. The next takes the
  // remaining 20 and makes it 13.
  extend();
  EXPECT_EQ(room(), "5/8");
  extend();  // for all that is left
  EXPECT_EQ(room(), "5/13");
  EXPECT_EQ(kv_UserDB::UserStatusModel().Cash(), 0);

  // Without crystals no request goes out, hence the empty log; the player is offered more instead.
  EXPECT_EQ(extend(), "");
  EXPECT_TRUE(robot.sees("These are all your crystals. Get more?"));
  robot.picture("too_poor");
  press("Cancel");
  // With 1000 crystals the money cannot be the reason: level 10 is the last that can be reached.
  setStorage(50, 10, 1000);
  EXPECT_EQ(extend("OK", "There is no more room to be had."), "");
}

TEST_F(FellowInfo, NoAnswerLeavesItDeaf) {
  setStorage(20, 1, 1000);
  robot.server.next<Request>().delay(2000);
  extend();
  // While the answer is out the screen ignores taps, so a second purchase cannot be started.
  EXPECT_FALSE(takesInput());
  robot.wait(2000);
  EXPECT_TRUE(takesInput());
  EXPECT_EQ(room(), "5/25");

  // The client believes it can pay and sends the request, so the refusal comes from the server.
  robot.server.next<Request>().refuse<Answer>(TOO_POOR);
  extend();
  press("OK");
  EXPECT_TRUE(takesInput());

  // Closed before its answer, which then reaches only the player's data, and a popup.
  robot.server.next<Request>().delay(2000);
  extend();
  reopen();
  EXPECT_TRUE(takesInput());
  screen.close();
  robot.wait(2000);
  // 25 places have become 30 although the screen was closed when the answer came.
  EXPECT_EQ(kv_UserDB::UserStatusModel().MaxFellowSlot(), 30);
  robot.push(Answer{TOO_POOR});
  robot.wait(300);
  EXPECT_TRUE(robot.sees("You do not have enough crystals."));
}

TEST(FellowInfoInTown, ALostConnectionCostsNeitherTheRoomNorTheScreen) {
  TownRobot robot{{.phone = true}};  // a PC does not come back by itself
  robot.open(SCREEN);
  robot.picture("in_town");
  // The room is bought at the server, but the answer is lost. The new size, 25 after 20, has to
  // come with the data of the reconnection.
  robot.server.next<Request>().dropAfter();
  robot.tap(SCREEN, "btn_extend");
  robot.tap("OK");
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_EQ(robot.text(SCREEN, "btn_extend"), "5/25");
  robot.tap(SCREEN, "btn_sort");
  robot.picture("back");
}

}  // namespace
