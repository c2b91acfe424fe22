#include <fmt/format.h>

#include "game/battle/players/net_player.h"
#include "game/battle/step_mission_play.h"
#include "game/results/mission_requests.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "support/town_robot.h"
#include "world/entities/entity_factory.h"
#include "world/maps/world.h"

// A mission from the home town to its end, as a person plays it.

namespace {

class MissionJourney : public testing::Test {
 protected:
  static int idOf(std::string_view mission) { return MissionCID::names().value(mission); }
  static Step_MissionPlay& scene() { return *Step_MissionPlay::running(); }
  static Net_Player& player() { return *scene().player(); }

  void enter(std::string_view mission) {
    if (!Step_Hometown::running()) robot.signIn();
    ASSERT_TRUE(Step_Hometown::running()->OnStartMission(idOf(mission)));
    robot.until([] {
      return Step_MissionPlay::running() && scene().GetSceneState() == Step_MissionPlay::STATE_BEGUN &&
             !qd_LoadingBarHelper::NowLoading() && scene().isRunOpen();
    });
    robot.wait(500);
  }
  void start(std::string_view mission) {
    enter(mission);
    kv_MissionHelper::Send_StartMission(std::uint32_t(idOf(mission)));
    robot.until([] { return scene().GetSceneState() == Step_MissionPlay::STATE_PLAYING; });
  }

  static kv_Point onScreen(const kv_Vector3D& place) {
    const kv_Point point = *scene().loadedWorld()->ConvLogicToScreen(place);
    return {point.x * scene().SceneScale(), point.y * scene().SceneScale()};
  }

  TownRobot robot;
};

TEST_F(MissionJourney, PlaysTheWolfWood) {
  start("forest_01");
  robot.picture("begun");
  const kv_Vector3D before = player().CurPos();
  robot.tapAt(onScreen(before + kv_Vector3D{120, 30, 0}));
  robot.wait(1500);
  robot.picture("walked");
  EXPECT_GT(player().CurPos().x, before.x + 60);
}

}  // namespace
