/*
 * Leads a new account through its first session, from the login over the making of a character and
 * two missions to the world map, and then signs in once more. Each helper first waits for its own
 * screen and then works through it, so the calls have to stand in the order in which the game
 * shows these screens. The second login checks that neither story nor guide comes again.
 */
#include "data/enums/screen_ids.h"
#include "game/battle/prologue/character_making_screen.h"
#include "game/battle/prologue/step_character_making.h"
#include "game/quests/quest_icons.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/information_manager.h"
#include "game/story/movies/step_play_movie.h"
#include "game/town/step_hometown.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/web_view_hand.h"
#include "support/robot/middle.h"

namespace {

struct NewcomerJourney : testing::Test {
  // Reads the running step and its screen without asking whether they exist, so it can be used
  // only after the wait at the start of makeCharacter().
  static Target making(const std::string& id, Where where = Where::current()) {
    return {*Step_CharacterMaking::running()->CharacterMakingUI(), id, where};
  }
  void tapThroughStory(const std::string& name) {
    robot.until(TownRobot::seesStory);
    // The number of pages is not fixed here: it taps on until no story is seen, and the limit of
    // 40 keeps a story that hangs from holding up the run.
    for (int taps = 0; TownRobot::seesStory(); ++taps) {
      ASSERT_LT(taps, 40);
      robot.wait(1200);
      robot.picture(name);
      robot.tapAt({500, 300});
    }
  }

  void makeCharacter() {
    // The step can be running before its screen has been built, so both are awaited.
    robot.until([] { return Step_CharacterMaking::running() && Step_CharacterMaking::running()->CharacterMakingUI(); });
    robot.wait(1000);
    robot.picture("making");
    robot.tap("Witch");
    robot.tap("Plait");
    robot.wait(500);
    robot.picture("a witch");
    // Two names are refused for different reasons, one taken and one with a brace in it. The
    // screen stays open each time, so the next name goes into the same field.
    offerName("veteran");
    awaitRefusal("Somebody else has this name.");
    offerName("a{b");
    awaitRefusal("This cannot be used.");
    offerName("Wilma");
    robot.until([&] { return robot.isOpen(UIFileCID::FriendCodePopup); });
    robot.wait(400);
    robot.picture("a friend's code");
    robot.tap(UIFileCID::FriendCodePopup, "btn_skip");
  }
  void offerName(const std::string& name) {
    robot.tap(making("input_name"));
    // Selecting the old text makes the new name replace it instead of being added to it.
    robot.edit({platform::EditKey::SelectAll});
    robot.type(name);
    robot.tap(making("btn_ok"));
  }
  void awaitRefusal(const std::string& why) {
    robot.until([&] { return robot.sees(why); });
    robot.wait(400);
    robot.picture("refused");
    robot.tap("OK");
    robot.wait(400);
  }

  void winMission(const std::string& name) {
    robot.awaitBrief();
    robot.picture("brief");
    robot.confirmBrief();
    robot.wait(2000);
    robot.picture(name);
    robot.win();
    // Goes back through the results twice a second. It stops as soon as loading begins, so that no
    // further step back reaches the next screen; 60 turns are about 30 seconds.
    for (int turn = 0; Step_MissionPlay::running() && !qd_LoadingBarHelper::NowLoading(); ++turn) {
      ASSERT_LT(turn, 60);
      robot.back();
      robot.wait(500);
    }
  }

  void awaitPanel(const std::string& text) {
    robot.until([&] { return robot.sees(text); });
    robot.wait(1000);
    robot.picture("guide");
  }
  void followGuide() {
    awaitPanel("Brookhollow has lost its brook. Mayor Maud asks you to find out where it went.");
    robot.tapAt({500, 300});
    awaitPanel("Your weapons are in the menu of your hero. Never leave without one.");
    robot.tapAt({500, 300});
    awaitPanel("Mayor Maud's task is in your book. It shows you the way.");

    const Target book{*QuestIcon_UI::GetQuestIconWith_QuestCID("brook_1"), "btn_quest"};
    const kv_Point middle = middleOf(robot, book);
    // The first two panels close at a tap anywhere, but this one wants the book itself: a tap 100
    // below its middle must leave the panel as it is.
    robot.tapAt({middle.x, middle.y + 100});
    robot.wait(1000);
    EXPECT_TRUE(robot.sees("Mayor Maud's task is in your book. It shows you the way."));
    robot.tapAt(middle);
    robot.until([&] { return robot.isOpen(UIFileCID::Quest); });
    robot.wait(800);
    robot.picture("the task");
    robot.tap(UIFileCID::Quest, "btn_quest_accept");
    robot.until([&] { return robot.isOpen(UIFileCID::Worldmap); });
    robot.wait(1000);
    robot.picture("the world");
    // No group of hints may be running any more, so the guide has ended with the accepted task.
    EXPECT_EQ(kv_InformationManager::RunningInfoGroup(), 0);
  }

  MissionRobot robot;
};

TEST_F(NewcomerJourney, FromTheFirstLoginToTheWorldMap) {
  robot.startAtLogin();
  robot.submit("new", SampleServer::PASSWORD);
  tapThroughStory("opening");
  makeCharacter();
  winMission("with one companion");
  winMission("with three");
  robot.until([] { return kv_EngineINST->FindFromClass<Step_PlayMovie>() && !qd_LoadingBarHelper::NowLoading(); });
  robot.wait(700);
  robot.picture("movie");

  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  // The news covers the town and has to go before the story can be tapped through.
  closeNews(robot);
  tapThroughStory("dry brook");
  followGuide();

  robot.end();
  robot.signIn("new");
  // Three seconds in which a story or a hint could still appear, before the checks that there is
  // none.
  robot.wait(3000);
  robot.picture("next day");
  EXPECT_FALSE(TownRobot::seesStory());
  EXPECT_EQ(kv_InformationManager::RunningInfoGroup(), 0);
}

}  // namespace
