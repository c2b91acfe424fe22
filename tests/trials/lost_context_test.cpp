#include "base/time_helper.h"
#include "platform/gpu.h"
#include "render/context3d_manager.h"
#include "support/account_in_models.h"
#include "support/mission_robot.h"
#include "trials/trial.h"

namespace {

struct LostContext : testing::Test {
  // While the game's clock stands, so that the next picture must be the same.
  void lose() {
    qd_TimeHelper::PauseTick(1);
    const auto before = robot.picture("before");
    platform::GpuContext::current()->lose();
    robot.until([this] {
      return platform::GpuContext::current() && !kv_Context3DManager::INST->IsRecoveringBuffer() &&
             !robot.client().IsLock_Render();
    });
    robot.wait(200);
    const auto after = robot.picture("after");
    qd_TimeHelper::ResumeTick(1);
    int different = 0;
    for (int y = 0; y < before->height(); ++y)
      for (int x = 0; x < before->width(); ++x) different += before->pixel(x, y) != after->pixel(x, y);
    EXPECT_EQ(different, 0);
  }
  void playOn(int seconds) {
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
