#include "game/battle/players/metropolis/metro_user.h"
#include "game/scenes/minimap/minimap_helper.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/channel_screen.h"
#include "game/town/step_hometown.h"
#include "game/town/step_metropolis.h"
#include "support/city_robot.h"
#include "support/second_client.h"
#include "ui/text/text_label.h"
#include "world/entities/entity_factory.h"
#include "world/entities/portal.h"
#include "world/maps/world.h"

namespace {

using Id = UIFileCID;

Step_MetroPolis& city() { return *Step_MetroPolis::running(); }

// A step towards it, as far as the view shows the way.
void walkTowards(Robot& robot, const kv_Vector3D& place) {
  const kv_Rectangle view = robot.client().GetViewPort();
  const kv_Point point = CityRobot::onScreen(place);
  robot.tapAt({std::clamp(point.x, 200.0, view.width - 200), std::clamp(point.y, 150.0, view.height - 150)});
  robot.wait(500);
}

void takePortal(Robot& robot, std::string_view kind, const std::function<bool()>& hasArrived) {
  const int row = PortalCID::names().value(kind);
  const auto isWanted = [row](kv_CoreEntity& entity) {
    return entity.EType() == EntityType::PORTAL && entity.CID() == row;
  };
  const auto portals = city().EntityFactory()->Find_All(isWanted);
  if (portals.empty()) robot.fail("there is no such portal here: " + std::string(kind));
  const kv_Vector3D place = portals.front()->CurPos();
  robot.until(
      [&] {
        if (!qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input() && !hasArrived())
          walkTowards(robot, place);
        return hasArrived();
      },
      60000);
}

void seeWalking(CityRobot& robot, std::string_view name) {
  robot.awaitUser(name);
  const kv_Ref<Metro_User> user = CityRobot::userCalled(name);
  robot.until([&] { return user->IsMoving(); }, SecondClient::PATIENCE_MS);
  const kv_Vector3D before = user->CurPos();
  robot.until([&] { return qd_Vector3DHelper::Dist(user->CurPos(), before) > 40; });
  EXPECT_TRUE(user->HeaderText());
}

// The arrow of the small map shows the way to it.
void chooseGuideTarget(Robot& robot) {
  robot.tap(Id::MiniMap, "btn_map");
  robot.until([&] { return robot.isOpen(Id::Map); });
  kv_CoreLayerUI* icon = nullptr;
  for (const auto& child : robot.control({Id::Map, "group_map"}).Children())
    if (!icon) icon = dynamic_cast<kv_CoreLayerUI*>(child.get());
  if (!icon) robot.fail("the map shows no places");
  robot.tap({*icon, "btn_icon"});
  robot.picture("the way is chosen");
  robot.tap(Id::Map, "btn_close");
  robot.until([&] { return robot.sees(Id::MiniMap, "img_guide"); });
  EXPECT_TRUE(qd_MiniMapHelper::GuideTarget());
  robot.picture("the arrow");
}

// --- The neighbour's part ---

TEST(Neighbour, DISABLED_WalksAboutInTheCity) {
  CityRobot robot;
  SecondClient::join(robot);
  robot.signIn("neighbour");
  robot.goToCity();
  robot.awaitUser("veteran");
  for (int turn = 0; !CityRobot::userCalled("veteran")->IsMoving(); ++turn)
    walkTowards(robot, kv_Vector3D{turn % 2 ? 1150.0 : 880.0, 480, 0});
  seeWalking(robot, "veteran");
  robot.picture("the veteran walks");

  robot.awaitUser("veteran", false);  // who has gone to the upper town
  takePortal(robot, "path", [] { return city().DoingSectorIndex() == 1; });
  robot.awaitSector(1);
  robot.awaitUser("veteran");
  robot.picture("in the upper town");
  robot.awaitUser("veteran", false);  // who has changed the channel
}

TEST(MetropolisJourney, TwoPlayersMeetAndPart) {
  CityRobot robot;
  robot.signIn("veteran");
  robot.goToCity();
  robot.wait(800);
  robot.picture("the harbour");
  EXPECT_EQ(Channel_UI::CurrentChannel(), 1);
  chooseGuideTarget(robot);

  SecondClient neighbour("Neighbour.DISABLED_WalksAboutInTheCity", robot);
  robot.awaitUser("neighbour");
  seeWalking(robot, "neighbour");
  robot.picture("the neighbour walks");
  for (int i = 0; i < 6; ++i) walkTowards(robot, kv_Vector3D{i % 2 ? 1180.0 : 860.0, 620, 0});

  takePortal(robot, "path", [] { return city().DoingSectorIndex() == 1; });
  robot.awaitSector(1);
  robot.wait(800);
  EXPECT_FALSE(robot.sees(Id::MiniMap, "img_guide"));
  robot.picture("the upper town");
  robot.awaitUser("neighbour");
  robot.wait(1000);

  robot.open(Id::ChannelUI);
  robot.until([&] { return robot.sees("Ch.6"); });
  robot.picture("channels");
  robot.tap(Id::ChannelUI, "btn_next_page_channel");
  robot.tap(Id::ChannelUI, "02_btn_normal");
  robot.picture("channel 9");
  robot.tap(Id::ChannelUI, "btn_confirm");
  robot.tap("OK");
  robot.until([] { return Channel_UI::CurrentChannel() == 9; });
  robot.awaitUser("neighbour", false);
  neighbour.awaitEnd();
  robot.picture("alone");

  takePortal(robot, "road_home", [] { return Step_Hometown::running() != nullptr; });
  robot.until([&] { return !qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input(); });
  robot.picture("home again");
}

}  // namespace
