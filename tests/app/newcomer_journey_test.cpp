#include "game/scenes/startup/loading_bar_helper.h"
#include "game/story/making/character_making_screen.h"
#include "game/story/making/step_character_making.h"
#include "game/story/movies/step_play_movie.h"
#include "game/story/portrait_manager.h"
#include "game/story/step_prologue.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/mission_robot.h"
#include "support/web_view_hand.h"

namespace {

bool seesStory() { return kv_EngineINST->IsExist(PortraitMgr::INST); }

struct NewcomerJourney : testing::Test {
  Target making(const std::string& id, Where where = Where::current()) {
    return {*Step_CharacterMaking::running()->CharacterMakingUI(), id, where};
  }
  void tapThroughStory(const std::string& name) {
    robot.until(seesStory);
    for (int taps = 0; seesStory(); ++taps) {
      ASSERT_LT(taps, 40);
      robot.wait(1200);
      robot.picture(name);
      robot.tapAt({500, 300});
    }
  }
  void playMission(const std::string& name) {
    robot.awaitBrief();
    robot.picture(name + " brief");
    robot.confirmBrief();
    robot.wait(2000);
    robot.picture(name);
    robot.win();
    for (int turn = 0; Step_MissionPlay::running() && !qd_LoadingBarHelper::NowLoading(); ++turn) {
      ASSERT_LT(turn, 60);
      robot.back();
      robot.wait(500);
    }
  }

  MissionRobot robot;
};

TEST_F(NewcomerJourney, FromTheFirstLoginToTheTown) {
  robot.startAtLogin();
  robot.submit("new", SampleServer::PASSWORD);
  tapThroughStory("opening");

  robot.until([] { return Step_CharacterMaking::running() && Step_CharacterMaking::running()->CharacterMakingUI(); });
  robot.wait(1000);
  robot.picture("making");
  robot.tap("Witch");
  robot.tap("Plait");
  robot.wait(500);
  robot.picture("a witch");
  robot.tap(making("input_name"));
  robot.type("veteran");
  robot.tap(making("btn_ok"));
  robot.until([&] { return robot.sees("Somebody else has this name."); });
  robot.wait(400);
  robot.picture("taken");
  robot.tap("OK");
  robot.wait(400);
  robot.tap(making("input_name"));
  robot.edit({platform::EditKey::SelectAll});
  robot.type("a{b");
  robot.tap(making("btn_ok"));
  robot.until([&] { return robot.sees("This name cannot be used."); });
  robot.wait(400);
  robot.picture("forbidden");
  robot.tap("OK");
  robot.wait(400);
  robot.tap(making("input_name"));
  robot.edit({platform::EditKey::SelectAll});
  robot.type("Wilma");
  robot.tap(making("btn_ok"));

  playMission("bridge");
  playMission("flames");
  robot.until([] { return kv_EngineINST->FindFromClass<Step_PlayMovie>() && !qd_LoadingBarHelper::NowLoading(); });
  robot.wait(700);
  robot.picture("movie");

  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  robot.wait(500);
  robot.picture("news");
  closeNews(robot);
  tapThroughStory("dry brook");
  robot.wait(1500);
  robot.picture("town");
}

}  // namespace
