#include "base/time_helper.h"
#include "data/enums/world_types.h"
#include "support/mission_robot.h"

// A mission by pointer and back key alone, with its whole HUD.

namespace {

using Id = UIFileCID;

struct BogJourney : testing::Test {
  void begin() {
    robot.leaveFor("bog_01");
    robot.until([&] { return robot.sees(Id::MissionBrief, "btn_confirm"); }, 60000);
    robot.wait(300);
    robot.picture("brief");
    robot.tap(Id::MissionBrief, "btn_confirm");
    robot.until(MissionRobot::isPlayed);
    robot.wait(250);
    robot.picture("go");
  }
  std::string goal() {
    return robot.text(Id::MissionDoingInfo, "label_mission") + robot.text(Id::MissionDoingInfo, "label_mission_cnt");
  }
  std::string time() { return robot.text(Id::MissionTimer, "label_mission_time"); }

  MissionRobot robot;
};

TEST_F(BogJourney, TenSpritesAreCountedAndAPauseStopsEverything) {
  begin();
  EXPECT_EQ(goal(), "Bog sprites (0/10)");
  for (int i = 0; i < 40 && !robot.sees(Id::MissionTargetingGuage, "label_hp"); ++i) robot.playOn();
  robot.wait(500);
  robot.picture("target");
  EXPECT_EQ(robot.text(Id::MissionTargetingGuage, "label_name"), "Bog sprite");

  robot.back();
  robot.until([&] { return robot.sees(Id::MissionBrief, "btn_resume"); });
  robot.wait(300);
  const std::string before = time();
  const kv_Vector3D place = robot.player().CurPos();
  const auto hp = [&] { return robot.text(Id::MissionTargetingGuage, "label_hp"); };
  const std::string hpBefore = hp();
  robot.wait(3000);
  robot.picture("pause");
  EXPECT_EQ(time(), before);
  EXPECT_EQ(hp(), hpBefore);
  EXPECT_EQ(robot.player().CurPos(), place);
  robot.tap(Id::MissionBrief, "btn_resume");

  std::string last;
  for (int i = 0; i < 500 && !robot.isOver(); ++i) {
    robot.playOn();
    if (robot.isOpen(Id::MissionDoingInfo) && !goal().empty()) last = goal();
    if (i % 24 == 20) robot.picture("fight");
  }
  EXPECT_EQ(last, "Bog sprites (10/10)");
  EXPECT_EQ(robot.state(), MissionStateType::Success);
}

TEST_F(BogJourney, CanBeGivenUp) {
  begin();
  robot.tap(TownRobot::hudItem(HudItemId::PAUSE));
  robot.tap(Id::MissionBrief, "btn_stop_mission");
  robot.until([&] { return robot.sees("Yes"); });
  robot.wait(300);
  robot.picture("question");
  robot.tap("Yes");
  robot.until(MissionRobot::isOver);
  EXPECT_EQ(robot.state(), MissionStateType::Fail);
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
  robot.wait(1000);
  EXPECT_FALSE(robot.isOpen(Id::MissionBrief));
  robot.picture("given up");
}

}  // namespace
