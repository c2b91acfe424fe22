/*
 * Listens to which piece of music can be heard as the player moves between town, world map, city,
 * stories and movies. A test brings about a change of place, waits a little and compares the
 * audible pieces with the one expected. Two tests also put the phone aside in the middle of a
 * change. The last one looks at volumes instead, to see that background sounds return to their
 * usual loudness.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/story_tables.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/movies/step_play_movie.h"
#include "game/story/portrait_helper.h"
#include "game/town/step_hometown.h"
#include "sound/effect_players.h"
#include "support/changed_row.h"
#include "support/journeys/city_robot.h"

namespace {

using Id = UIFileCID;
using Manager = kv_SoundManager;

// One piece at a time: that of whoever came last, and then of whoever lies below.
struct MusicJourney : testing::Test {
  static constexpr int CALL = 65537;
  static constexpr const char *TOWN = "1", *WORLD_MAP = "35";

  // Joins the ids of the audible music channels with spaces. If 1 and 35 sounded together the
  // result would be "1 35", which equals neither, so a comparison with one piece also shows that
  // no other is mixed in. Silence gives an empty text.
  static std::string heard() {
    std::string pieces;
    Manager::INST->ForEachChannel(Manager::BGM, [&](int, const kv_SOUND_CHANNEL_INFO& channel) {
      if (channel.volume() > 0) pieces += (pieces.empty() ? "" : " ") + std::to_string(channel.cid);
    });
    return pieces;
  }
  // The wait lets a change of music finish, as a piece that is still fading out would be listed
  // too.
  std::string after(int ms) {
    robot.wait(ms);
    return heard();
  }
  void awaitTown() {
    robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); }, 60000);
  }

  CityRobot robot;
};

TEST_F(MusicJourney, TheWorldMapKeepsItsPieceOnTheWayHomeFromTheCity) {
  robot.signIn();
  EXPECT_EQ(after(500), TOWN);
  robot.goToCity();
  NaviHandler::INSTANCE().OnUI_WorldMap();  // as a quest leads there
  awaitTown();
  EXPECT_TRUE(robot.isOpen(Id::Worldmap));
  // The way leads through the town, but the map is open on top of it, so its piece has to win
  // until the player goes back to the root.
  EXPECT_EQ(after(500), WORLD_MAP);
  robot.goToRoot();
  EXPECT_EQ(after(500), TOWN);
}

TEST_F(MusicJourney, AStoryThatOpensWithAPageIsNotPlayedOver) {
  robot.open(Id::Worldmap);
  EXPECT_EQ(after(500), WORLD_MAP);
  const ChangedRow scene(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("at_the_bog")));
  // With no conditions left and the Formation page as its place, the story begins as soon as that
  // page is opened.
  scene->m_vecQualification = {};
  scene->m_OpenPlace = {StorySceneOpenPlaceType::UI_Start, "Formation"};
  robot.tapNavi(NaviNodeId::WORLD_FELLOWS);
  robot.until(TownRobot::seesStory);
  EXPECT_EQ(after(1000), "");
  robot.skipStory();
  // The world map was left for the page, so the town's piece comes back and not the map's.
  EXPECT_EQ(after(500), TOWN);
}

TEST_F(MusicJourney, WhoeverCameWhileThePhoneWasPutAsideIsHeardOnceItIsBack) {
  // The fixture has already built a robot; it ends here because the phone takes its place.
  MusicJourney::robot.end();
  for (const bool toWorldMap : {false, true}) {
    CityRobot phone{{.phone = true}};
    phone.signIn();
    phone.goToCity();
    if (toWorldMap) NaviHandler::INSTANCE().OnUI_WorldMap();
    else phone.tapNavi(NaviNodeId::CITY_TO_HOME);
    phone.until(qd_LoadingBarHelper::NowLoading);
    // Put aside while the loading screen is up, so that the arrival, and with it the change of
    // music, happens in the background.
    platform::setActive(false);
    phone.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); }, 60000);
    phone.wait(1000);
    platform::setActive(true);
    phone.wait(500);
    EXPECT_EQ(heard(), toWorldMap ? WORLD_MAP : TOWN);
  }
}

TEST_F(MusicJourney, AMovieHasNoOtherMusicWhenThePhoneWasPutAside) {
  MusicJourney::robot.end();
  CityRobot phone{{.phone = true}};
  phone.signIn();
  const ChangedRow scene(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("who_drinks")));
  scene->m_vecSequence = {{1}, {41}, {40}};  // a page with music, one with a movie, and another
  PortraitHelper::PlayStoryScene(scene->m_cidKey);
  // The page's music has to be heard first; otherwise the silence at the end would prove nothing.
  phone.until([] { return heard() == "2"; });
  const auto isPlaying = [&] { return phone.client().FindFromClass<Step_PlayMovie>() != nullptr; };
  for (; !isPlaying(); phone.wait(500)) phone.tapAt({500, 300});
  platform::setActive(false);
  phone.wait(100);
  platform::setActive(true);
  phone.wait(500);
  // Silence counts only if the movie is still running after the return.
  EXPECT_TRUE(isPlaying());
  EXPECT_EQ(heard(), "");
}

TEST_F(MusicJourney, ThePlaceIsAsLoudAsBeforeAfterALoadingScreenThatLeadsNowhere) {
  // Looks only at endless sounds, whose volume should rest at a fixed value. The margin of 0.01
  // forgives rounding: with a rest volume of 0.8, 0.7 is lowered and 0.795 is not.
  const auto isLowered = [] {
    bool isAny = false;
    for (const int category : {Manager::BGM, Manager::SE})
      Manager::INST->ForEachChannel(category, [&](int, const kv_SOUND_CHANNEL_INFO& channel) {
        isAny |= channel.loop == kv_SOUND_CHANNEL_INFO::ENDLESS && channel.volume() < channel.RestVolume() - 0.01;
      });
    return isAny;
  };
  robot.signIn();
  robot.until([&] { return !isLowered(); });
  kv_PlayerSe::Play(CALL);
  robot.until(isLowered);
  robot.wait(500);
  // Loading begins while the call still holds the other sounds down, so both reasons for lowering
  // them overlap.
  qd_LoadingBarHelper::StartLoading();
  robot.wait(2000);
  qd_LoadingBarHelper::EndLoading();
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_FALSE(isLowered());
}

}  // namespace
