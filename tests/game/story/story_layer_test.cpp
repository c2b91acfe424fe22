#include "game/story/portrait_manager.h"

#include "game/scenes/startup/loading_bar_helper.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "support/mission_robot.h"

namespace {

struct StoryLayer : testing::Test {
  static PortraitMgr& story() { return *PortraitMgr::INST; }
  static Portrait_UI& window() { return *story().GetPortrait().GetPortraitUI(); }
  static bool isShown() { return kv_EngineINST->IsExist(&story()); }

  // The town's scene plays for whoever has not done that quest.
  void arriveWithScene() {
    auto& quests = robot.server.account("veteran").m_vecQuest;
    std::erase_if(quests, [](const auto& quest) { return quest.m_QuestCID == QuestCID::names().value("brook_1"); });
    robot.signIn();
  }

  MissionRobot robot;
};

TEST_F(StoryLayer, ASceneOfTheTownIsTappedThroughAndGivesTheMenuBack) {
  arriveWithScene();
  robot.until(isShown);
  robot.wait(1000);
  robot.picture("first");
  robot.wait(4000);
  robot.picture("first_later");
  for (int taps = 0; isShown() && taps < 10; ++taps) {
    robot.tapAt({500, 300});
    robot.wait(300);
    robot.picture("tap");
  }
  robot.wait(1000);
  robot.picture("after");
  EXPECT_FALSE(isShown());
  EXPECT_EQ(TownRobot::hudSet(), int(HUDCID::HomeTown_Stage));
  robot.open(UIFileCID::Worldmap);
}

}  // namespace
