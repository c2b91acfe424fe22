#include "game/results/step_mission_result_success.h"
#include "support/mission_robot.h"

namespace {

TEST(VictoryJourney, AWonMissionLeadsHome) {
  MissionRobot robot;
  robot.begin("forest_01");
  robot.win();
  robot.until([] { return Step_MissionResult_Success::onStack() != nullptr; });
  robot.wait(700);
  robot.picture("pose");
  robot.until([&] { return robot.isOpen(UIFileCID::MissionResult_Win); });
  robot.wait(600);
  robot.picture("banner");
  robot.wait(1500);
  robot.picture("stars");
  robot.wait(5000);
  robot.picture("next");
  robot.leaveResults();
  robot.picture("home");
}

}  // namespace
