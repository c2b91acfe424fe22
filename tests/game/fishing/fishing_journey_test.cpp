#include "game/fishing/step_fishing.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "platform/clock.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "support/on_the_worldmap.h"
#include "support/sample_items.h"
#include "support/town_robot.h"

namespace {

using Id = UIFileCID;
using Phase = FishingRules::Phase;

struct Fishing : testing::Test {
  void SetUp() override {
    Account& account = robot.server.account("veteran");
    account.m_vecGear.push_back({itemNamed("cane_rod"), 105, 0, 50});
    account.m_User.m_UserBasicInfo.m_nFishingLureCID = FishingLureCID::names().value("fat_worm");
    robot.signIn("veteran");
  }
  void TearDown() override { platform::setRandom({}); }

  void openPlace() {
    robot.open(Id::Worldmap);
    OnTheWorldmap::tapSpot(robot, "mill");
    robot.tap(Id::WorldmapMissionList, "btn_fish");
    robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
    robot.wait(500);
  }
  static Phase phase() { return Step_Fishing::running()->rules().phase(); }
  void await(Phase expected) {
    robot.until([=] { return phase() == expected; });
  }

  TownRobot robot;
};

TEST_F(Fishing, LeadsFromTheMapToThePondAndHomeWithACatch) {
  openPlace();
  robot.picture("place");
  robot.tap(Id::FishingConfirm, "btn_start");
  robot.until([] { return Step_Fishing::running() && !qd_LoadingBarHelper::NowLoading(); });
  robot.wait(1000);
  robot.picture("pond");

  const kv_Point button{1069, 560};
  const int before = kv_UserDB::ItemModel().GetItemStackCount(itemNamed("silver_dace"));
  platform::setRandom([] { return 0.0; });
  robot.pressAt(button);
  robot.wait(600);
  robot.release();
  await(Phase::Bite);
  robot.tap(TownRobot::hudItem(HudItemId::PAUSE));
  robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
  robot.wait(500);
  robot.picture("pause");
  robot.tap(Id::FishingConfirm, "btn_resume");
  robot.until([&] { return !robot.isOpen(Id::FishingConfirm); });
  robot.wait(500);
  EXPECT_EQ(phase(), Phase::Bite);
  robot.pressAt(button);
  await(Phase::Result);
  robot.release();
  robot.wait(500);
  robot.tap("Into the basket");
  await(Phase::Ready);
  EXPECT_EQ(kv_UserDB::ItemModel().GetItemStackCount(itemNamed("silver_dace")), before + 1);

  robot.wait(500);
  robot.back();
  robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
  robot.wait(500);
  robot.tap(Id::FishingConfirm, "btn_stop_fishing");
  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  robot.open(Id::FishBook);
  robot.wait(1000);
  robot.picture("book");
}

}  // namespace
