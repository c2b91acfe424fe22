/*
 * Plays whole trips that start on the world map: into a mission and home, into each kind of
 * refusal, to the party screen and back, and a pinch on a phone. WorldmapJourney holds the robot
 * and wraps the shared steps of OnTheWorldmap, choosing a mission and setting out. Waiting matters
 * throughout: the map glides and the town is loaded anew, so the tests let both come to rest
 * before they measure or tap. After a refusal the state of the screens counts as much as the
 * message, which is why expectMapTakesInput ends each of those parts.
 */
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mission_messages.h"
#include "support/changed_row.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/on_the_worldmap.h"
#include "support/robot/list_hand.h"
#include "support/robot/sight.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

struct WorldmapJourney : testing::Test, OnTheWorldmap {
  void openMap() {
    robot.open(Id::Worldmap);
    // A gliding map would carry the spots away from under the taps that follow.
    robot.until(isAtRest);
  }
  void choose(std::string_view mission) { OnTheWorldmap::choose(robot, mission); }
  void setOut() { OnTheWorldmap::setOut(robot); }
  // The town stands, and the map can be dragged.
  void expectMapTakesInput(const std::string& what) {
    // A camera still on its way would change mapPoint by itself and make the drag below seem to
    // work.
    robot.until([] { return !qd_LoadingBarHelper::NowLoading() && !map().view().isCameraMoving(); });
    // A failed ASSERT leaves only this helper, not the test that called it.
    ASSERT_TRUE(Step_Hometown::running()) << what;
    const kv_Point before = map().view().mapPoint();
    // The finger goes 60 to the left, so the middle of the view moves to the right and its x has
    // to grow.
    robot.dragAt({500, 500}, {440, 500});
    EXPECT_GT(map().view().mapPoint().x, before.x) << what;
  }

  MissionRobot robot;
};

TEST_F(WorldmapJourney, OfTwoQuickTapsOnTwoSpotsOneOpens) {
  openMap();
  robot.tapAt(placeOf("wolf_wood"));
  robot.wait(100);
  robot.tapAt(placeOf("low_bog"));
  // Either spot may win. What counts is that two taps 100 apart do not leave the map without a
  // list.
  robot.until([&] { return robot.sees(Id::WorldmapMissionList, "txt_spot_name"); });
}

TEST_F(WorldmapJourney, FromTheValleyToAMissionAndHome) {
  Account& veteran = robot.server.account("veteran");
  // Emptied before the client signs in. With nothing won the notice board is hidden and the low
  // bog is locked, although the veteran usually finds the bog open.
  veteran.m_vecClearedMission.clear();
  openMap();
  EXPECT_FALSE(spot("notice_board").Visible());
  EXPECT_FALSE(spot("low_bog").Enabled());
  robot.picture("valley");
  robot.dragAt({500, 500}, {440, 460});
  robot.wheelAt({500, 500}, 2);

  tapSpot(robot, "wolf_wood");
  robot.picture("list");
  robot.tapAt({200, 500});
  // The list goes first and the camera travels on for a while, so both are awaited before the spot
  // is tapped again.
  robot.until([&] { return !robot.isOpen(Id::WorldmapMissionList) && !map().view().isCameraMoving(); });
  tapSpot(robot, "wolf_wood");
  choose("Wolf wood");
  robot.picture("start");
  robot.tap(Id::WorldmapMissionStart, "btn_reward_preview");
  robot.until([&] { return robot.isOpen(Id::RewardPreview); });
  robot.wait(300);
  robot.picture("rewards");
  robot.tap(Id::RewardPreview, "btn_confirm");

  robot.tap(Id::WorldmapMissionStart, "btn_start");
  robot.until([&] { return robot.sees("Go"); });
  robot.wait(300);
  robot.picture("confirmation");
  robot.tap("Go");
  robot.until([&] { return robot.sees(Id::FriendSkill, "list_friends"); });
  robot.wait(300);
  robot.picture("helpers");
  ListHand(robot, {Id::FriendSkill, "list_friends"}).tap("Tansy");
  std::string helper;
  // Notes the helper's name as the request goes out, which shows what was really sent and not just
  // what was selected on the screen.
  kv_DefClientPacket::INST().onSend<CPacket_CREATE_MISSION_SINGLE_REQ>(
      [&](const auto& request) { return helper = request.m_wstrFriendName, true; });
  robot.server.log();
  robot.tap(Id::FriendSkill, "btn_confirm");
  robot.until([&] { return robot.isOpen(Id::MissionBrief); }, 60000);
  EXPECT_EQ(helper, "Tansy");
  const std::string log = robot.server.log();
  const auto asked = log.find("CHECK_REQUIRE_MISSION_EX_REQ"), opened = log.find("CREATE_MISSION_SINGLE_REQ");
  // find() gives npos for a missing entry, the largest value there is. If the check was never
  // asked for, this comparison fails; if the mission was never opened, it would pass, and the next
  // line catches that.
  EXPECT_LT(asked, opened) << log;
  EXPECT_NE(opened, log.npos) << log;
  robot.wait(1000);
  robot.goHome();
  EXPECT_EQ(kv_UserDB::UserStatusModel().Energy(), 21);
  EXPECT_TRUE(robot.text(TownRobot::hudItem(HudItemId::ENERGY, "label_energy")).ends_with(" 21/30"));
}

TEST_F(WorldmapJourney, EveryRefusalLeavesAMapOrATownThatTakesInput) {
  openMap();
  ChangedRow wood(kv_DataFactory::MissionEx().Get(MissionRobot::idOf("forest_01")));
  tapSpot(robot, "wolf_wood");
  choose("Wolf wood");
  // Raised only after the mission was chosen. The price therefore has to be read again on setting
  // out, not remembered from when the popup opened.
  wood->m_Condition.m_nEntering_Brem = 1000000;
  setOut();
  robot.until([&] { return robot.sees("You have too few coins for this mission."); });
  expectMapTakesInput("money");
  // Put back because Wolf wood is used again further down, where the refusal has to come from the
  // server.
  wood->m_Condition.m_nEntering_Brem = 0;

  // wolf_moon is chosen with event id 0, so no running event stands behind it. Unlike the refusal
  // for money, this one leaves the start popup open, and it has to be closed by hand before the
  // map can be dragged.
  map().SelectMission(MissionRobot::idOf("wolf_moon"), 0, true);
  setOut();
  robot.until([&] { return robot.sees("This event is over."); });
  robot.tap("Close");
  robot.wait(500);
  EXPECT_TRUE(robot.isOpen(Id::WorldmapMissionStart));
  robot.tap(Id::WorldmapMissionStart, "btn_exit");
  expectMapTakesInput("event");

  const ChangedRow spring(kv_DataFactory::MissionEx().Get(MissionRobot::idOf("dragon_01")));
  // Read again on setting out like the price, this time for a level out of reach.
  spring->m_Condition.m_nEntering_Condition_Value = 99;
  map().SelectMission(spring->m_cidKey, 0, true);
  setOut();
  robot.until([&] { return robot.sees("You cannot go there yet."); });
  expectMapTakesInput("level");

  // The server knows better than the client. The town has gone by then, and is entered anew.
  const auto expectWayBack = [&](const std::string& what) {
    tapSpot(robot, "wolf_wood");
    choose("Wolf wood");
    setOut();
    // Two waits on purpose. The old town has to be seen gone first, or the next line could be
    // satisfied by it before the loading had even begun.
    robot.until([] { return !Step_Hometown::running(); });
    robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); }, 60000);
    robot.wait(1000);
    robot.picture(what);
    robot.back();
    openMap();
    expectMapTakesInput(what);
  };
  constexpr int WITHOUT_A_ROW = -12345;
  // Prepared before the trip, for the next request of this type only. The code has no text of its
  // own, and the player still has to get back to the town.
  robot.server.next<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>().refuse<CPacket_CHECK_REQUIRE_MISSION_EX_RES>(WITHOUT_A_ROW);
  expectWayBack("refused for no known reason");
  // Changed on the server's account alone, so the client sets out with the energy it last heard
  // of.
  robot.server.account("veteran").m_User.m_StatusInfo.m_sEnergy = 0;
  expectWayBack("refused for its energy");
}

TEST_F(WorldmapJourney, ATripToThePartyLeadsBackToTheSameQuestion) {
  const auto isAsked = [&] { return robot.sees("Change party"); };
  openMap();
  tapSpot(robot, "wolf_wood");
  choose("Wolf wood");
  robot.tap(Id::WorldmapMissionStart, "btn_start");
  robot.tap("Change party");
  // Both conditions are needed: the party screen has to be there and the map gone, so that what
  // appears later was truly opened again.
  robot.until([&] { return robot.isOpen(Id::Formation) && !robot.isOpen(Id::Worldmap); });
  robot.wait(1000);
  EXPECT_FALSE(isAsked());

  // Going back to the map has to rebuild the whole stack: the list, the start popup and the
  // question on top.
  NaviHandler::INSTANCE().OnUI_WorldMap();
  robot.until(isAsked);
  EXPECT_TRUE(robot.isOpen(Id::WorldmapMissionList) && robot.isOpen(Id::WorldmapMissionStart));
  robot.wait(1000);
  robot.tap("Change party");
  robot.wait(1000);

  // Closed before the first step: nothing opens over the town, nor later.
  NaviHandler::INSTANCE().OnUI_WorldMap();
  // No step of the robot lies between the two calls, so the map is closed while the way back to
  // the question is still pending.
  NaviHandler::INSTANCE().OnUI_Root(false);
  robot.wait(1000);
  EXPECT_FALSE(robot.isOpen(Id::WorldmapMissionList) || isAsked());
  // Opening the map once more must not pick up the question dropped above.
  NaviHandler::INSTANCE().OnUI_WorldMap();
  robot.wait(1000);
  EXPECT_FALSE(robot.isOpen(Id::WorldmapMissionList) || isAsked());
  EXPECT_FALSE(spot("wolf_wood").Selected());  // it would stay without its name
}

// The thumb rests on a spot, the other finger zooms and lifts first.
TEST(WorldmapOnAPhone, APinchZoomsToItsEndAndIsNoTap) {
  using On = OnTheWorldmap;
  MissionRobot robot{{.phone = true}};
  robot.open(Id::Worldmap);
  robot.until(On::isAtRest);
  const kv_Point thumb = On::placeOf("wolf_wood");
  const auto zoomWithOther = [&] {
    // Moves finger number 2, placed to the right of the thumb at the given distance, and runs one
    // step so that each event is handled by itself.
    const auto other = [&](auto action, double distance) {
      const kv_Point place = sight::toWindow({thumb.x + distance, thumb.y});
      (robot.rig().input().*action)(2, place.x, place.y);
      robot.step();
    };
    other(&platform::Input::fingerDown, 350);
    // The fingers close in from 350 to 200, and the second one lifts while the thumb stays down.
    for (const double distance : {300, 250, 200}) other(&platform::Input::fingerMove, distance);
    other(&platform::Input::fingerUp, 200);
  };
  robot.pressAt(thumb);
  zoomWithOther();
  robot.release();
  robot.wait(500);
  // The thumb went down and up on the same place over the spot, which would be a tap if the zoom
  // had not come between.
  EXPECT_FALSE(robot.isOpen(Id::WorldmapMissionList));

  const WorldmapView& view = On::map().view();
  // Now the thumb is already dragging when the other finger comes, and it goes on afterwards.
  robot.pressAt({thumb.x - 60, thumb.y});
  robot.moveTo(thumb);
  zoomWithOther();
  robot.until(On::isAtRest);
  const kv_Point before = view.mapPoint();
  // Two to the right must move the middle by exactly two to the left. If the drag still counted
  // from a place before the zoom, the map would jump here.
  robot.moveTo({thumb.x + 2, thumb.y});
  EXPECT_EQ(view.mapPoint().x, before.x - 2) << "the thumb drags the map from where it is";
  robot.release();

  robot.pinch({500, 400}, 500, 300, 100);
  robot.until(On::isAtRest);
  EXPECT_DOUBLE_EQ(view.scale(), view.targetZoom());
}

}  // namespace
