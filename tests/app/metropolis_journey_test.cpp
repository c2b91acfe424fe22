/*
 * Lets two players meet in the city, lose each other in the upper town and part when one changes
 * the channel. The journey plays the veteran here and starts a second client that runs the
 * neighbour's script by its test name. Neither tells the other how far it is: each waits until it
 * sees the other's figure come, walk or vanish. The two scripts therefore have to be changed
 * together.
 */
#include "data/enums/screen_ids.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/chat/channel_screen.h"
#include "game/places/minimap/minimap_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/second_client.h"
#include "ui/text/text_label.h"

namespace {

using Id = UIFileCID;

void seeWalking(CityRobot& robot, std::string_view name) {
  robot.awaitUser(name);
  const kv_Ref<Metro_User> user = CityRobot::userCalled(name);
  // The position is noted only once the user moves, and he then has to get more than 40 away from
  // it, so a user who is merely marked as moving is not enough.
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
  // Takes the first child that is a kv_CoreLayerUI; for other controls the cast gives null and the
  // search goes on.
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
  // The prefix in the name keeps an ordinary run from starting this script by itself; it needs the
  // veteran of the journey below.
  CityRobot robot;
  SecondClient::join(robot);
  robot.signIn("neighbour");
  robot.goToCity();
  robot.awaitUser("veteran");
  // Walks to and fro, to 880 on even turns and 1150 on odd ones, until the veteran moves. He sets
  // out only after he has seen the neighbour walk, so standing still here would leave both
  // waiting.
  for (int turn = 0; !CityRobot::userCalled("veteran")->IsMoving(); ++turn)
    robot.walkTowards(kv_Vector3D{turn % 2 ? 1150.0 : 880.0, 480, 0});
  seeWalking(robot, "veteran");
  robot.picture("the veteran walks");

  robot.awaitUser("veteran", false);  // who has gone to the upper town
  robot.goToUpperTown();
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
  EXPECT_EQ(robot.text(TownRobot::hudItem(HudItemId::CHANNEL, "label_channel")), "1");
  chooseGuideTarget(robot);

  SecondClient neighbour("Neighbour.DISABLED_WalksAboutInTheCity", robot);
  robot.awaitUser("neighbour");
  seeWalking(robot, "neighbour");
  robot.picture("the neighbour walks");
  // Six walks, so that the neighbour has time to see the veteran get far enough.
  for (int i = 0; i < 6; ++i) robot.walkTowards(kv_Vector3D{i % 2 ? 1180.0 : 860.0, 620, 0});

  robot.goToUpperTown();
  robot.wait(800);
  // The way was chosen for the city, and its arrow must not follow the player into another place.
  EXPECT_FALSE(robot.sees(Id::MiniMap, "img_guide"));
  robot.picture("the upper town");
  robot.awaitUser("neighbour");
  // Leaves the neighbour's script a moment to see the veteran here before he vanishes into another
  // channel.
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
  // The neighbour's script ends by itself once the veteran has gone from its view.
  neighbour.awaitEnd();
  robot.picture("alone");

  robot.takePortal("road_home", [] { return Step_Hometown::running() != nullptr; });
  // The town may be running while its loading screen still covers it or input is locked.
  robot.until([&] { return !qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input(); });
  robot.picture("home again");
}

}  // namespace
