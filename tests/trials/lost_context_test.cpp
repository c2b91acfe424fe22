/*
 * Takes the graphics context away during a mission and after it, and expects the picture to be the
 * same once it is back. At the end the models must also agree with the server's account.
 */
#include "support/lost_context.h"

#include "support/journeys/account_in_models.h"
#include "support/journeys/mission_robot.h"
#include "trials/trial.h"

namespace {

struct LostContext : testing::Test {
  void lose() { EXPECT_EQ(differencesAfterALostContext(robot, "picture"), 0); }
  void playOn(int seconds) {
    // Two calls of playOn go to a second.
    for (int halves = 0; halves < 2 * seconds && !robot.isOver(); ++halves) robot.playOn();
  }

  Trial trial;
  MissionRobot robot{{.width = 568, .height = 320, .isSeen = true}};
};

TEST_F(LostContext, EveryTenSecondsOfAMissionChangesNothing) {
  robot.begin("forest_01");
  for (int losses = 0; losses < trial.times(2) && !robot.isOver(); ++losses) playOn(10), lose();
  if (!robot.isOver()) robot.win();
  EXPECT_EQ(robot.state(), MissionStateType::Success);
  robot.leaveResults();
  lose();
  robot.server.settle();
  EXPECT_EQ(differencesFromModels(robot.server->world(), robot.server.account("veteran")), "");
}

}  // namespace
