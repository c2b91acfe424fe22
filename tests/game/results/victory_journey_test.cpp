/*
 * Plays whole missions against a server, from the choice on the world map through the fight and
 * the result pages to the town, and then compares the client with the account. setOutWith() goes
 * the way from the map to the start of the mission, see() and confirm() go through the results.
 * The later tests break the connection around the reward, or take the victory banner away early.
 */
#include <fmt/format.h>

#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/results/pages/result_page.h"
#include "game/results/step_mission_result_success.h"
#include "game/results/victory_banner.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "support/changed_row.h"
#include "support/journeys/account_in_models.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/on_the_worldmap.h"
#include "support/robot/list_hand.h"
#include "ui/ui_mgr.h"

namespace {

constexpr std::uint32_t BRAM = 0x10000001;

struct VictoryJourney : testing::Test, OnTheWorldmap {
  // As new as can be, but for what they own.
  void becomeBeginner() {
    Account& account = robot.server.account("veteran");
    CUserData& hero = account.m_User.m_UserBasicInfo;
    // Level 1 without experience makes a single win enough to rise, for the hero and for the
    // fellow. Without cleared missions the next spot on the map is still locked, so the test can
    // see it open.
    hero.m_sLevel = 1, hero.m_nExp = 0;
    for (CFellowData& fellow : account.m_vecFellow)
      if (fellow.m_FellowUID == BRAM) fellow.m_sLevel = 1, fellow.m_unExp = 0;
    account.m_vecClearedMission.clear();
  }

  void setOutWith(const std::string& helper) {
    // A test may have opened the map already to look at a spot; it is not opened a second time.
    if (!robot.isOpen(UIFileCID::Worldmap)) robot.open(UIFileCID::Worldmap);
    tapSpot(robot, "wolf_wood");
    ListHand(robot, {UIFileCID::WorldmapMissionList, "list_mission"}).tap("Wolf wood");
    robot.tap(UIFileCID::WorldmapMissionStart, "btn_start");
    robot.tap("Go");
    robot.until([&] { return robot.sees(UIFileCID::FriendSkill, "list_friends"); });
    robot.wait(300);
    ListHand(robot, {UIFileCID::FriendSkill, "list_friends"}).tap(helper);
    robot.tap(UIFileCID::FriendSkill, "btn_confirm");
    // Loading the mission can take long, so this wait gets a limit of its own.
    robot.until([&] { return robot.sees(UIFileCID::MissionBrief, "btn_confirm"); }, 60000);
    robot.wait(500);
    robot.confirmBrief();
  }

  // The wait starts when the page is found open. Calls in a row for the same page therefore add
  // up: 700, 1300 and 1500 give pictures at about 700, 2000 and 3500 ms.
  void see(UIFileCID page, int ms) {
    robot.until([&] { return robot.isOpen(page); });
    robot.wait(ms);
    robot.picture(fmt::format("{} {}", UIFileCID::names().name(page), ms));
  }
  void confirm(UIFileCID page) { robot.tap(page, MissionResultPage::CONFIRM); }

  // Compares the account on the server with what the client has in its models; an empty text means
  // that they agree.
  std::string differences() { return differencesFromModels(robot.server->world(), robot.server.account("veteran")); }

  MissionRobot robot;
};

TEST_F(VictoryJourney, FromTheTownThroughAWonMissionAndBack) {
  // Comes before the map is opened, since the map shows its spots by the missions that are
  // cleared.
  becomeBeginner();
  robot.open(UIFileCID::Worldmap);
  EXPECT_FALSE(spot("low_bog").Enabled());
  setOutWith("Tansy");
  // The limit ends a fight that never gets decided. The assertion after it stops the test there,
  // as all that follows needs a victory.
  for (int i = 0; i < 500 && !robot.isOver(); ++i) robot.playOn();
  ASSERT_EQ(robot.state(), MissionStateType::Success);

  robot.until([] { return Step_MissionResult_Success::onStack() != nullptr; });
  robot.wait(1200);
  robot.picture("pose");
  see(UIFileCID::MissionResult_Win, 700);
  see(UIFileCID::MissionResult_Win, 1600);
  for (const int ms : {700, 1300, 1500}) see(UIFileCID::RewardResult_Exp, ms);
  confirm(UIFileCID::RewardResult_Exp);
  for (const int ms : {300, 1500, 2500}) see(UIFileCID::RewardResult_Money, ms);
  confirm(UIFileCID::RewardResult_Money);
  see(UIFileCID::RewardResult_Friend_Single, 600);
  robot.tap("Be my friend");
  robot.tap("Close");
  // The popup has to be gone before the button of the page beneath it is tapped.
  robot.until([&] { return !robot.sees("Close"); });
  confirm(UIFileCID::RewardResult_Friend_Single);
  see(UIFileCID::RewardResult_Item, 600);
  robot.tap(UIFileCID::RewardResult_Item, "btn_normal_rwd_req02");
  robot.wait(400);
  robot.picture("price");
  robot.tap("OK");
  see(UIFileCID::RewardResult_Item, 1500);
  confirm(UIFileCID::RewardResult_Item);

  robot.awaitHome();
  robot.picture("home");
  EXPECT_GT(kv_UserDB::UserStatusModel().Level(), 1);
  EXPECT_GT(kv_UserDB::FellowModel().GetFellowData(BRAM)->m_sLevel, 1);
  // The levels alone would not show a reward that was counted differently on the two sides, so
  // everything that is compared must match.
  EXPECT_EQ(differences(), "");
  robot.open(UIFileCID::Worldmap);
  robot.until(isAtRest);
  EXPECT_TRUE(spot("low_bog").Enabled());
  robot.picture("map");
}

TEST_F(VictoryJourney, WhoKnowsTheMissionMayPlayItAgainGiveUpAndGoHome) {
  // The question whether to play again is what this test is after, so the mission is entered as
  // cleared before it starts.
  robot.server.account("veteran").m_vecClearedMission = {{.m_ncid = robot.idOf("forest_01")}};
  setOutWith("Hazel");
  robot.win();
  const auto isAsked = [&] { return robot.sees("Once more?"); };
  // The back key leads through banner and pages alike. It rests while something loads, and 60
  // turns of 500 ms allow about 30 seconds.
  for (int turn = 0; turn < 60 && !isAsked(); ++turn) {
    if (!qd_LoadingBarHelper::NowLoading()) robot.back();
    robot.wait(500);
  }
  robot.wait(500);
  robot.picture("once more");
  robot.tap("Again");
  robot.until([&] { return robot.sees(UIFileCID::MissionBrief, "btn_confirm"); }, 60000);
  robot.wait(500);
  robot.confirmBrief();
  robot.picture("again");

  // The second round is given up, so it ends with the banner for a lost mission, and the same
  // question must come up again.
  robot.back();
  robot.tap(UIFileCID::MissionBrief, "btn_stop_mission");
  robot.tap("OK");
  see(UIFileCID::MissionResult_Lose, 1200);
  robot.until(isAsked);
  robot.wait(500);
  robot.picture("another try");
  robot.tap("Home");
  robot.awaitHome();
  const auto& status = robot.server.account("veteran").m_User.m_StatusInfo;
  // After a win, a second start and a surrender, money and energy in the client must still be
  // those of the server.
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), status.m_nBrem);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Energy(), status.m_sEnergy);
}

// It drops before the answer to the report, and once more during the results.
TEST(VictoryReconnect, ALostConnectionNeitherLosesNorDoublesTheReward) {
  MissionRobot robot({.phone = true});
  robot.begin("forest_01");
  const auto money = [&] { return robot.server.account("veteran").m_User.m_StatusInfo.m_nBrem; };
  const int before = money();
  // Set before the win, because winning sends the report. The server has dealt with it when the
  // connection drops, so the reward is booked while the client still waits for an answer.
  robot.server.next<CPacket_FINISH_MISSION_SINGLE_REQ>().dropAfter();
  robot.win();
  robot.until([] { return Step_MissionResult_Success::onStack() != nullptr; }, 20000);
  // Kept to check later that the very same step is still there, and not a new one that a second
  // answer brought up.
  const kv_Ref results = Step_MissionResult_Success::onStack();
  const int paid = money();
  EXPECT_GT(paid, before);

  robot.until([&] { return robot.isOpen(UIFileCID::MissionResult_Win); });
  robot.server.dropAll();
  // The restoring has to be seen to begin before its end is awaited; otherwise the next wait would
  // be over at once.
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  EXPECT_FALSE(results->IsGone());
  // Time enough for a repeated report to be booked twice. The server's money and the client's must
  // both stay at the amount paid once.
  robot.wait(6000);
  EXPECT_EQ(Step_MissionResult_Success::onStack(), results.get());
  EXPECT_EQ(money(), paid);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), paid);
}

// The robot would hear of the controls that it misses.
TEST(EarlyEnd, ABannerThatGoesEarlyLightsNoStars) {
  MissionRobot robot;
  robot.signIn();
  const ChangedRow mission(kv_DataFactory::MissionEx().Get(robot.idOf("forest_01")));
  mission->m_TimeAtkMission = true;
  VictoryBanner::open(mission->m_cidKey, 3, 60);
  // A single step is enough to open the banner. It is put to sleep right after, while whatever it
  // has planned for its stars is still to come.
  robot.step();
  EXPECT_TRUE(robot.isOpen(UIFileCID::MissionResult_Win));
  kv_UIMgr::INST->ckey_force_sleep(UIFileCID::MissionResult_Win);
}

}  // namespace
