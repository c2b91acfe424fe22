/*
 * Plays whole story scenes in a client with a sample server, the way a player meets them: in the
 * town, before and after missions, over other screens and while the connection is lost. The robot
 * signs in or opens a screen, a scene is started by the game or by the test, and taps or the back
 * key lead through it. Afterwards the tests check that menu, music and whoever waited for the
 * scene get back what they had. Some change rows of the tables, so that a sample scene belongs to
 * another mission or runs in another order.
 */
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/story_tables.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/movies/step_play_movie.h"
#include "game/story/portrait_helper.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "game/town/step_hometown.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/quest_messages.h"
#include "resource/resource_factory.h"
#include "sound/bgm_player.h"
#include "sound/sound_manager.h"
#include "support/changed_row.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/on_the_worldmap.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

struct StoryLayer : testing::Test, OnTheWorldmap {
  static PortraitMgr& story() { return *PortraitMgr::INST; }
  static Portrait_UI& window() { return *story().GetPortrait().GetPortraitUI(); }

  MissionRobot robot;
};

void playOpening() { PortraitHelper::PlayStoryScene(StorySceneCID::names().value("StoryScene_T00_M00S")); }

// Whoever has not done "arrival" sees a scene in the town.
void forgetQuest(SampleServer& server) {
  // Changes the account on the server, and the tests call it before signIn(), so that the client
  // starts without the finished quest.
  std::erase_if(server.account("veteran").m_vecQuest,
                [](const auto& quest) { return quest.m_QuestCID == QuestCID::names().value("arrival"); });
}

TEST_F(StoryLayer, ASceneOfTheTownIsTappedThroughAndGivesTheMenuBack) {
  forgetQuest(robot.server);
  robot.signIn();
  robot.until(TownRobot::seesStory);
  robot.wait(1000);
  robot.picture("appears");
  robot.tapAt({500, 300});
  robot.until([&] { return robot.sees("Welcome to Brookhollow. We used to have water here."); });
  // Each speaker takes two taps, one that brings the line and one while it is shown. The tap that
  // opens the next round then brings the next speaker.
  for (const char* speaker : {"Gerrit the miller", "Mayor Maud"}) {
    robot.tapAt({500, 300});
    robot.until([&] { return robot.sees(speaker); });
    robot.tapAt({500, 300});
    robot.wait(200);
    robot.picture(speaker);
  }
  robot.tapAt({500, 300});
  robot.wait(200);
  robot.picture("walks off");
  // The last tap does not close the scene at once: 200 ms later it is still there, while its
  // people leave.
  EXPECT_TRUE(TownRobot::seesStory());
  robot.until([] { return !TownRobot::seesStory(); });
  robot.wait(1000);
  robot.picture("town");
  // The menu of the town has to be the active set again, or the player would be left without
  // buttons.
  EXPECT_EQ(TownRobot::hudSet(), int(HUDCID::HomeTown_Stage));
  robot.open(Id::Worldmap);
}

TEST_F(StoryLayer, AMissionBeginsBehindItsScene) {
  robot.open(Id::Worldmap);
  robot.until(isAtRest);
  map().SelectMission(MissionRobot::idOf("bog_01"), 0, true);
  robot.tap(Id::WorldmapMissionStart, "btn_start");
  robot.tap("Go");
  robot.until([&] { return robot.sees(Id::FriendSkill, "list_friends"); });
  robot.wait(300);
  robot.tap(Id::FriendSkill, "btn_confirm");
  robot.until(TownRobot::seesStory);
  robot.wait(1500);
  robot.picture("before");
  robot.skipStory();
  // The brief opens only behind the scene and after the mission has loaded, hence the long limit.
  robot.until([&] { return robot.isOpen(Id::MissionBrief); }, 60000);
}

TEST_F(StoryLayer, AWonMissionEndsWithItsSceneAndLeadsHome) {
  robot.signIn();
  const ChangedRow scene(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("who_drinks")));
  // Ties this scene to the mission that is won below, so that it plays at that mission's end.
  scene->m_OpenPlace.m_Target = "bog_01";
  robot.begin("bog_01");
  robot.win();
  // Goes back through whatever opens after the victory, every 500 ms until the scene appears, but
  // presses nothing while the game is loading.
  for (; !TownRobot::seesStory(); robot.wait(500))
    if (!qd_LoadingBarHelper::NowLoading()) robot.back();
  robot.wait(1000);
  EXPECT_LE(kv_SoundManager::INST->GetVolume(kv_PlayerBgm::INST().GetActiveId()), 0) << "the victory's piece plays on";
  for (const int ms : {500, 1500, 2000, 1500}) robot.wait(ms), robot.picture("after");
  robot.until([&] { return robot.sees("Mayor Maud"); });
  robot.wait(500);
  robot.picture("dragon");
  robot.awaitHome();
}

// The prologue's first scene has music, a name of the place and texts that halt.
TEST_F(StoryLayer, AScenePlaysItsMusicAndThePlaceGetsItsOwnBack) {
  robot.signIn();
  const int townsMusic = kv_PlayerBgm::INST().GetPlayingCid();
  // Without music in the town the comparisons below would prove nothing, so the test stops here.
  ASSERT_NE(townsMusic, 0);
  qd_LoadingBarHelper::StartLoading(playOpening);  // while all music is silent
  robot.until([&] { return robot.sees("You there, with the dusty boots! Do you see this brook?"); }, 20000);
  robot.picture("first");
  EXPECT_EQ(kv_PlayerBgm::INST().GetPlayingCid(), 2);
  // The manager notes the piece that the scene has replaced. It is what has to play again at the
  // end.
  EXPECT_EQ(story().LastSceneBgmCid(), townsMusic);
  for (const char* text : {"No? Nor do I. That is the trouble.", "Wolves! On the bridge! With teeth!"}) {
    robot.tapAt({500, 300});
    robot.until([&] { return robot.sees(text); }, 20000);
    robot.picture("next");
  }
  robot.tapAt({500, 300});
  robot.wait(300);
  robot.tapAt({500, 300});
  robot.tapAt({500, 300});
  robot.wait(400);
  robot.picture("fades out");
  robot.until([] { return !TownRobot::seesStory(); });
  robot.until([&] { return kv_PlayerBgm::INST().GetPlayingCid() == townsMusic; });
}

TEST_F(StoryLayer, AScreenGetsItsOwnMusicBack) {
  // An active id of -1 means that nothing plays. Screens and places have a player of their own
  // each, and at every stage of this test just one of the two may be heard: the map's, the
  // scene's, the map's again and at last the town's.
  const auto plays = [](const kv_PlayerBgm& music) { return music.GetActiveId() != -1; };
  robot.open(Id::Worldmap);
  robot.until([&] { return plays(kv_PlayerUIBgm::INST()); });
  playOpening();
  robot.until([&] { return plays(kv_PlayerBgm::INST()); });
  EXPECT_FALSE(plays(kv_PlayerUIBgm::INST()));
  robot.skipStory();
  robot.until([&] { return plays(kv_PlayerUIBgm::INST()); });
  EXPECT_FALSE(plays(kv_PlayerBgm::INST()));
  robot.goToRoot();
  robot.until([&] { return plays(kv_PlayerBgm::INST()); });
  EXPECT_FALSE(plays(kv_PlayerUIBgm::INST()));
}

TEST_F(StoryLayer, ALongTextGoesOnInTheNextWindow) {
  robot.signIn();
  story().PlayInteraction(12345);
  std::string text = "{#1";
  // Makes 621 characters, 9 words of 6 and 81 of 7 with their blanks, which is more than one
  // window holds. The marks around them must not appear in any window, although the marked part
  // runs across all of them.
  for (int number = 1; number <= 90; ++number) text += "word" + std::to_string(number) + " ";
  window().SetMsg_Element_Push(text + "#}end", false, 30, "Maud", {{0, false, 0.001}});
  std::string all;
  // Each round notes one window and taps on to the next. The limit of 9 only ends the loop if the
  // text never does, since 3 windows are expected.
  for (int windows = 0; TownRobot::seesStory() && windows < 9; ++windows) {
    robot.wait(500);
    robot.picture("window");
    all += robot.text({window(), "label_text"}) + "|";
    robot.tapAt({500, 300});
    robot.wait(300);
  }
  EXPECT_EQ(std::ranges::count(all, '|'), 3) << all;
  EXPECT_TRUE(all.starts_with("word1 word2 ")) << all;
  EXPECT_TRUE(all.ends_with("word90 end|")) << all;
}

// Like a scene that stood behind the news: their cross lies where it has its "Skip".
TEST_F(StoryLayer, QuickTapsInARowSkipNoSceneThatHasComeSince) {
  constexpr kv_Point SKIP = {1060, 42};
  robot.signIn();
  robot.tapAt(SKIP);
  playOpening();
  // The short limit matters: the scene has to be there so soon that the next taps still belong to
  // the same row as the one before it.
  robot.until(TownRobot::seesStory, 100);
  for (int more = 0; more < 2; ++more) robot.wait(50), robot.tapAt(SKIP);
  robot.wait(1000);
  EXPECT_TRUE(TownRobot::seesStory());
  // After a pause of a second the row is over, and a single tap at the same place skips the scene.
  robot.tapAt(SKIP);
  robot.until([] { return !TownRobot::seesStory(); });
}

TEST_F(StoryLayer, WhoeverSkipsAMovieSeesTheRestOfTheScene) {
  robot.signIn();
  const ChangedRow scene(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("who_drinks")));
  // In reverse order lines follow the movie, so there is a rest of the scene to come back to.
  std::ranges::reverse(scene->m_vecSequence);  // or its movie would end it
  PortraitHelper::PlayStoryScene(scene->m_cidKey);
  const auto isPlaying = [&] { return robot.client().FindFromClass<Step_PlayMovie>() != nullptr; };
  robot.until([&] { return robot.sees("Can we keep it?"); });
  robot.tapAt({500, 300});
  robot.until(isPlaying);
  robot.wait(500);
  // Ends only the movie. The scene itself goes on with its next line, which the last wait looks
  // for.
  robot.back();
  robot.until([&] { return !isPlaying(); });
  robot.until([&] { return robot.sees("A dragon. It was thirsty. Well, who isn't, in this weather?"); });
}

TEST_F(StoryLayer, AMovieThatStillLoadsEndsWithItsScene) {
  robot.signIn();
  const ChangedRow scene(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("who_drinks")));
  std::ranges::reverse(scene->m_vecSequence);
  PortraitHelper::PlayStoryScene(scene->m_cidKey);
  robot.until([&] { return robot.sees("Can we keep it?"); });
  // Holds back all loading, so that the movie's step is entered but has nothing to play yet when
  // the back key comes.
  kv_ResourceFactory::setPause(true);
  robot.tapAt({500, 300});
  const auto isComing = [&] { return robot.client().FindFromClass<Step_PlayMovie>() != nullptr; };
  robot.until(isComing);
  robot.back();
  robot.until([] { return !TownRobot::seesStory(); });
  kv_ResourceFactory::setPause(false);
  // Loading goes on again by now, and the step must not have outlived the scene it belonged to.
  EXPECT_FALSE(isComing());
}

// Whoever raises one of these events goes on only when it is answered.
TEST_F(StoryLayer, EachMissionEventIsAnsweredOnce) {
  robot.signIn();
  // Collects what the two callbacks of an event were told. They write through references, so these
  // objects have to live until both have answered.
  struct Answers {
    std::string begin, end;
  };
  const auto raise = [](std::string_view mission, Answers& answers) {
    const auto noteIn = [](std::string& text) {
      return [&text](bool isStory) { text += isStory ? "story " : "none "; };
    };
    // The first callback is noted as the end, the second as the begin. Each adds "story " if a
    // scene belongs to the event and "none " if not.
    kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::ENTRANCE_MISSION, MissionRobot::idOf(mission),
                                                noteIn(answers.end), noteIn(answers.begin));
  };
  const auto expectBoth = [&](const Answers& answers, const std::string& expected, const char* what) {
    robot.until([&] { return !answers.end.empty(); });
    // The callbacks here only write down their answer and start no mission, so the loading is
    // ended by hand.
    qd_LoadingBarHelper::EndLoading();
    robot.wait(2000);
    // Compares everything that was noted during the wait as well: one answer each gives "story |
    // story ", while a doubled one would give "story story | story " and fail.
    EXPECT_EQ(answers.begin + "| " + answers.end, expected + "| " + expected) << what;
    EXPECT_FALSE(TownRobot::seesStory()) << what;
  };

  Answers without, skipped, first, second, third, passedOver;
  raise("forest_01", without);
  expectBoth(without, "none ", "no scene");

  raise("bog_01", skipped);
  robot.skipStory();
  expectBoth(skipped, "story ", "skipped");

  // Leaves the client without the server's answer to the end of the next scene, which the third
  // event below depends on.
  robot.server.next<CPacket_COMPLETE_STORY_SCENE_REQ>().ignore();
  raise("bog_01", first);
  robot.until(TownRobot::seesStory);
  raise("bog_01", second);
  robot.wait(500);
  // An event raised during a scene is not refused at once. It waits, and gets its "none " when the
  // scene has ended.
  EXPECT_EQ(second.end, "");
  robot.skipStory();
  expectBoth(first, "story ", "the answer to its end is missing");
  expectBoth(second, "none ", "during a scene");
  raise("bog_01", third);
  expectBoth(third, "none ", "the answer is awaited");

  // Stands in for the answer that the server was told to withhold. Until it comes, no further
  // scene is begun, as the third event has shown.
  story().Recv_StorySceneComplete();
  // From here on, scenes of missions that are already cleared are passed over. The answer is still
  // "story ", although nothing is seen.
  story().setSkipClearMissionStoryScene(true);
  kv_UserDB::MissionModel().RecvMissionSuccess(MissionRobot::idOf("bog_01"));
  raise("bog_01", passedOver);
  expectBoth(passedOver, "story ", "a cleared mission's scene is passed over");
  EXPECT_EQ(TownRobot::hudSet(), int(HUDCID::HomeTown_Stage));

  // So is its last one, also of a mission that begins without any, but not after the first time, nor because another
  // mission was played again: those of several players have no entrance.
  const ChangedRow last(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("who_drinks")));
  // The runs build on each other, because each one marks its mission as cleared. The first clears
  // "dragon_01" and plays the scene, the second finds it cleared and does not. The third plays it
  // again, since another mission was entered, and the fourth enters and completes "bog_01", which
  // was cleared before.
  struct {
    const char *entered, *answer, *completed;
    bool playsLast;
  } const runs[] = {{"dragon_01", "none ", "dragon_01", true},
                    {"dragon_01", "none ", "dragon_01", false},
                    {"bog_01", "story ", "dragon_01", true},
                    {"bog_01", "story ", "bog_01", false}};
  for (const auto& [entered, answer, completed, playsLast] : runs) {
    last->m_OpenPlace.m_Target = completed;
    Answers start;
    raise(entered, start);
    expectBoth(start, answer, entered);
    const int mission = MissionRobot::idOf(completed);
    kv_UserDB::MissionModel().RecvMissionSuccess(mission);
    bool hasEnded = false;
    // Refers to a variable of this round, so the round may end only after the call has come, with
    // or without a scene.
    const kv_Call<> end = [&] { hasEnded = true; };
    kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::COMPLETE_MISSION, mission, end);
    robot.wait(1000);
    EXPECT_EQ(TownRobot::seesStory(), playsLast) << entered;
    // Ends the scene and confirms it by hand, so that the next round does not start with an answer
    // still awaited.
    if (playsLast) robot.skipStory(), story().Recv_StorySceneComplete();
    robot.until([&] { return hasEnded; });
  }
}

TEST_F(StoryLayer, ALineThatEndsInAPauseShowsItsHandAfterThat) {
  robot.signIn();
  playOpening();
  robot.until(TownRobot::seesStory);
  // Clears the opening's own line, so that the window holds only the text pushed next.
  window().Init();
  // The text has 7 characters, so the stop at 7 lies behind the last one: the whole line can be
  // read for a second before the hand may appear.
  window().SetMsg_Element_Push("Hush...", false, 1, "Maud", {{.at = 7, .stops = true, .seconds = 1}});
  robot.until([&] { return robot.sees("Hush..."); });
  const auto showsHand = [] { return window().FindCustomId("image_next")->visible(); };
  EXPECT_FALSE(showsHand());
  robot.until(showsHand);
}

TEST_F(StoryLayer, ATalkDimsTheTownAndWhatHasNothingToShowEndsAtOnce) {
  robot.signIn();
  int ends = 0;
  story().PlayInteraction(NpcInterractionCID::names().value("maud_asks"), [&](bool) { ++ends; });
  robot.until(TownRobot::seesStory);
  robot.wait(3000);
  robot.picture("talk");
  NaviHandler::INSTANCE().OnUI_Inventory();
  EXPECT_FALSE(robot.isOpen(Id::InventoryNew)) << "nothing opens over a talk";
  // Leaving the talk by the back key calls its callback and sets a flag, which is read and reset
  // below so that it does not reach the next talk.
  robot.back();
  robot.until([&] { return ends == 1; });
  EXPECT_TRUE(std::exchange(story().interactionEndClickSkip, false));

  story().PlayInteraction(12345, [&](bool) { ++ends; });
  // An unknown talk may take some frames to report its end, but a scene that is null has to do so
  // within the call itself, which is why no wait stands before the next check.
  robot.until([&] { return ends == 2; });
  story().PlayStoryScene(nullptr, [&](bool) { ++ends; });
  EXPECT_EQ(ends, 3);
  PortraitHelper::PlayStoryScene(12345);
  robot.wait(500);
  EXPECT_FALSE(TownRobot::seesStory());
  EXPECT_EQ(TownRobot::hudSet(), int(HUDCID::HomeTown_Stage));
}

// --- In the middle of a scene ---

TEST_F(StoryLayer, AChangeOfPlaceLeavesASceneThatCanBeEnded) {
  forgetQuest(robot.server);
  robot.signIn();
  robot.until(TownRobot::seesStory);
  robot.wait(1000);
  // Leaves the running step and enters the town anew, while the scene is open. It has to outlast
  // the loading and still be there to be skipped.
  robot.client().LeaveRunning();
  Step_Hometown::SwitchStepToHometown();
  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); }, 60000);
  robot.wait(1000);
  robot.picture("same scene");
  robot.skipStory();
  robot.wait(1000);
  robot.picture("town");
  EXPECT_EQ(TownRobot::hudSet(), int(HUDCID::HomeTown_Stage));
  robot.open(Id::Worldmap);
}

TEST(StoryWithoutItsWindow, HoldsNobodyAndEndsWithTheClient) {
  // Set before the robot exists, because the client must find no window from its start. That is
  // why this test does without the fixture, whose robot is made before the test's body runs.
  const std::string usual = std::exchange(kv_ConstVars::PORTRAIT_RES, "media/ui/bin/none.ui.xml");
  MissionRobot robot;
  robot.expect(Trouble::FILE, kv_ConstVars::PORTRAIT_RES);
  // Gets through to the mission although its scene cannot be shown: whoever waits for the scene
  // must be answered all the same.
  robot.begin("bog_01");  // which has a scene before it
  EXPECT_TRUE(MissionRobot::isPlayed());
  robot.end();
  // The path is shared by the whole process, so it is put back for the tests that follow, after
  // the client has ended.
  kv_ConstVars::PORTRAIT_RES = usual;
}

TEST(StoryReconnect, APhoneGoesOnWithTheScene) {
  MissionRobot robot{{.phone = true}};
  forgetQuest(robot.server);
  robot.signIn();
  robot.until(TownRobot::seesStory);
  robot.server.dropAll();
  // Waits for the restoring to begin before it waits for its end, or the second wait could be over
  // before the loss was even noticed.
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  robot.skipStory();
  robot.open(Id::Worldmap);
}

// The popup that says so lies below the scene.
TEST_F(StoryLayer, ALostConnectionIsToldDuringAScene) {
  forgetQuest(robot.server);
  robot.signIn();
  robot.until(TownRobot::seesStory);
  robot.wait(500);
  robot.server.dropAll();
  // Without the phone option the same loss leads to a popup instead of a quiet return, and its
  // button has to be visible while the scene is still open.
  robot.until(kv_UIMgr::_existApplicationExit);
  robot.wait(500);
  robot.picture("lost");
  EXPECT_TRUE(robot.sees("OK"));
}

}  // namespace
