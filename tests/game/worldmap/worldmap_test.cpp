/*
 * Tests the map screen itself: which spots are shown, open and new, how it is moved, and what
 * choosing a spot does. The fixture opens the real Worldmap_UI over a stage of plain screens and
 * waits until it rests, so each test starts from the same view. State reaches the map by three
 * ways, the local storage, the player's models and pushed packets; after the first two the tests
 * call ReloadSpot, while an event packet brings the change by itself.
 */
#include "base/time/utc_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/worldmap_tables.h"
#include "files/local_storage.h"
#include "player/progress/mission_model.h"
#include "protocol/messages/login_messages.h"
#include "support/journeys/on_the_worldmap.h"
#include "support/stages/navi_stage.h"

namespace {

using Id = UIFileCID;

// The map over a bare town, as the veteran sees it. All other screens are plain ones.
struct Worldmap : NaviStage, OnTheWorldmap {
  Worldmap() : NaviStage({{Id::Worldmap, "None", UILayerGroup::NORMAL, makeScreen<Worldmap_UI>}}) { open(); }

  void open() {
    navi().OnUI_WorldMap();
    robot.until(isAtRest);
  }
  static kv_Point middle() { return map().view().mapPoint(); }

  // Puts the visible spots into one text, in the order of the table. A lock hides the mark for
  // new, as in "mill (locked), ". Each row must still have its spot, since the result of findSpot
  // is used unchecked; after CloseSpot it would be null.
  static std::string spots() {
    std::string text;
    for (const auto& row : kv_DataFactory::WorldmapSpotInfo()) {
      const UI_WorldmapSpot& spot = *map().findSpot(row.m_cidKey);
      if (!spot.Visible()) continue;
      text += WorldmapSpotCID::names().name(row.m_cidKey);
      text += !spot.Enabled() ? " (locked), " : spot.IsNewMission() ? " new, " : ", ";
    }
    return text;
  }
};

TEST_F(Worldmap, ShowsWhatIsOpenAndWhatIsNewAcrossARestart) {
  constexpr auto STATES = kv_StorageType::E_STORAGE_TYPE_MISSION_STATE;
  const auto id = [](std::string_view mission) { return std::uint32_t(MissionCID::names().value(mission)); };
  const std::string all = "wolf_wood new, low_bog new, mill new, dragon_spring (locked), standing_stones (locked), ";
  EXPECT_EQ(spots(), all);
  EXPECT_TRUE(map().GetNewMissionNew());
  robot.picture("valley");

  kv_LocalStorage::reset();
  // Read after the reset, so the word must have been saved when the map first showed the mission.
  EXPECT_EQ(kv_LocalStorage::INST().GetText(STATES, id("bog_01")), "new");
  map().ReloadSpot();
  robot.wait(500);
  // Having been seen does not end being new: the stored "new" still gives the mark after a reload.
  EXPECT_EQ(spots(), all);

  // What was entered is no longer new, nor what was cleared since.
  kv_LocalStorage::INST().Set(STATES, id("bog_01"), "play");
  for (const std::uint32_t place : {1, 2})
    kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_FISHING_STATE, place, "play");
  // A won mission needs no entry in the storage to lose its mark. The reload below also finds
  // dragon_spring open and new, with standing_stones still locked.
  kv_UserDB::MissionModel().RecvMissionSuccess(int(id("mill_01")));
  map().ReloadSpot();
  robot.wait(500);
  EXPECT_EQ(spots(), "wolf_wood new, low_bog, mill, dragon_spring new, standing_stones (locked), ");
}

TEST_F(Worldmap, ShowsTheNoticeBoardOnceAnEventBegins) {
  const kv_Point place = placeOf("notice_board");
  // The board is hidden at first, and a tap on its place must select nothing.
  robot.tapAt(place);
  robot.wait(400);  // or the next tap would be this one's second
  EXPECT_EQ(map().SelectedSpot(), nullptr);
  CGameEventData moon;
  moon.m_unEventDBID = 7, moon.m_sEventType = GameEventType::SINGLE_MISSION;
  moon.m_EventCID = MissionCID::names().value("wolf_moon");
  // An hour from now, so the event is still running whenever the map looks at it.
  moon.m_nExpiredDate = int(qd_UTCHelper::RemoteUTCSeconds()) + 3600;
  CPacket_GAME_EVENT_NOTIFY notice;
  notice.m_GameEventDataListVec.push_back(moon);
  robot.push(notice);
  robot.until([] { return spot("notice_board").Enabled(); });
  EXPECT_TRUE(spot("notice_board").IsNewMission());
  robot.tapAt(place);
  // Compared exactly: the glide has to land on 1.8 itself and not merely near it.
  robot.until([] { return map().view().scale() == 1.8; });
  EXPECT_EQ(map().SelectedSpot(), &spot("notice_board"));
}

TEST_F(Worldmap, IsDraggedAndZoomed) {
  const double all = kv_ConstVars::WORLDMAP_ZOOM_FULL;
  const kv_Point before = middle();
  robot.dragAt({300, 200}, {260, 190});
  // The drag goes by -40 and -10, so the middle moves by the same amounts the other way.
  EXPECT_EQ(middle(), (kv_Point{before.x + 40, before.y + 10}));
  robot.wheelAt({300, 200}, 1);
  robot.until(isAtRest);
  const double near = map().view().scale();
  EXPECT_GT(near, all);
  // Far more turns than are needed to get back. The zoom has to stop at the full view, which is
  // checked without a tolerance.
  robot.wheelAt({300, 200}, -9);
  robot.until(isAtRest);
  EXPECT_EQ(map().view().scale(), all);
  robot.pinch({300, 200}, 100, 160);
  EXPECT_GT(map().view().scale(), all);

  // Not while another screen lies over it.
  navi().OnUI_Friend();
  const kv_Point left = middle();
  robot.dragAt({300, 200}, {200, 150});
  EXPECT_EQ(middle(), left);
}

TEST_F(Worldmap, LeadsFromOneOpenSpotToTheNextAndLosesTheClosed) {
  const auto& screen = static_cast<const kv_CoreLayerUI&>(map());  // as a guide knows it
  EXPECT_TRUE(robot.sees(*screen.InformationUISearcher("mill")));
  EXPECT_FALSE(screen.InformationUISearcher("nowhere"));

  // A set keeps no duplicates, so a size of 3 after three steps means that each step led to
  // another spot. Three are open at the start: wolf_wood, low_bog and mill.
  std::set<UI_WorldmapSpot*> visited;
  for (int i = 0; i < 3; ++i) {
    map().ToNextSpot();
    EXPECT_TRUE(map().SelectedSpot()->Enabled());
    visited.insert(map().SelectedSpot());
  }
  EXPECT_EQ(visited.size(), 3u);

  const int mill = WorldmapSpotCID::names().value("mill");
  map().CloseSpot(mill);
  // The spot is not taken away within the call, so its end is awaited before the search is tried
  // again.
  robot.until([&] { return !map().findSpot(mill); });
  EXPECT_FALSE(screen.InformationUISearcher("mill"));
}

TEST_F(Worldmap, OnlyAnOpenSpotComesCloser) {
  robot.tapAt(placeOf("dragon_spring"));
  // Time enough for a wrong selection to show, since a locked spot gives nothing to wait for.
  robot.wait(600);
  EXPECT_EQ(map().SelectedSpot(), nullptr);
  robot.tapAt(placeOf("wolf_wood"));
  // Long enough for the glide to begin and too short for it to end, so the next tap falls into the
  // middle of it.
  robot.wait(100);
  // Nothing stops the way to it, or its list would stay hidden.
  robot.tapAt({20, 300});
  robot.until([] { return map().view().scale() == 1.8; });
  EXPECT_EQ(map().SelectedSpot(), &spot("wolf_wood"));
  EXPECT_TRUE(kv_UIMgr::INST->ckey_isActivated(Id::WorldmapMissionList));
}

}  // namespace
