#include "game/fishing/step_fishing.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "platform/clock.h"
#include "player/items/item_model.h"
#include "player/pastimes/fishing_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/fishing_messages.h"
#include "support/robot/sight.h"
#include "support/sample_items.h"
#include "support/town_robot.h"
#include "ui/ui_mgr.h"

namespace {

using Phase = FishingRules::Phase;

// The veteran stands on the miller's jetty, with a rod and five worms.
struct AtThePond : testing::Test {
  void SetUp() override {
    Account& account = robot.server.account("veteran");
    account.m_vecGear.push_back({itemNamed("cane_rod"), 105, 0, 50});
    account.m_User.m_UserBasicInfo.m_nFishingLureCID = FishingLureCID::names().value("fat_worm");
    robot.signIn("veteran");
    setOut();
  }
  void TearDown() override { platform::setRandom({}); }

  void setOut() {
    ASSERT_TRUE(Step_Hometown::running()->OnStartFishing(FishingPlaceCID::names().value("mill_pond")));
    robot.until([&] { return Step_Fishing::running() && robot.sees(button()); });
    robot.wait(500);
  }
  // The play's layers have no ids.
  static Target layer(std::string_view document, const std::string& path) {
    const auto find = [=](platform::Stage&) {
      for (const auto& screen : kv_UIMgr::INST->ActivatedUIs())
        if (screen->GetRes().ends_with(document)) return Target::below(*screen, path);
      return Target::Found{{}, "it is not open"};
    };
    return {path, find, Where::current()};
  }
  static Target play(const std::string& path) { return layer("fishing_play.ui.xml", path); }
  static Target result(const std::string& path) { return layer("fishing_result_fish.ui.xml", path); }
  static Target button() { return play("btn_control"); }

  static Phase phase() { return Step_Fishing::running()->rules().phase(); }
  void await(Phase expected) {
    robot.until([=] { return phase() == expected; });
  }
  void cast() { robot.hold(button(), 600); }  // into the middle of the bar
  void hookOne() {
    cast();
    await(Phase::Bite);
  }

  TownRobot robot;
};

TEST_F(AtThePond, ADaceIsPulledOut) {
  platform::setRandom([] { return 0.0; });
  const int caughtBefore = kv_UserDB::FishingModel().GetFishCatchCount();
  robot.picture("arrived");
  robot.press(button());
  robot.wait(400);
  robot.picture("aiming");
  EXPECT_EQ(robot.hudSet(), HUDCID::Fishing_Simple);
  robot.wait(200);
  robot.release();
  robot.wait(200);
  robot.picture("casting");
  await(Phase::Waiting);
  await(Phase::Bite);
  robot.picture("bite");
  EXPECT_EQ(robot.text(play("label_lures")), "4");

  robot.press(button());
  robot.wait(400);
  robot.picture("fight");
  await(Phase::Result);
  robot.release();
  robot.wait(500);
  robot.picture("caught");
  EXPECT_EQ(robot.text(result("label_name")), "Silver dace");
  EXPECT_EQ(kv_UserDB::ItemModel().GetItemStackCount(itemNamed("silver_dace")), 1);
  EXPECT_EQ(kv_UserDB::FishingModel().GetFishCatchCount(), caughtBefore + 1);
  robot.tap(result("btn_ok"));
  await(Phase::Ready);
  EXPECT_EQ(robot.hudSet(), HUDCID::Fishing_Basic);
}

TEST_F(AtThePond, ATapWithinOneFrameOfTheLastAnswerIsACast) {
  robot.server.next<CPacket_FISHING_CASTING_REQ>().ignore();
  const kv_Point spot = sight::toWindow(robot.press(button()));
  robot.release();
  await(Phase::Cast);
  Step_Fishing::running()->OnRecvCasting({});  // none bites
  robot.rig().input().press(platform::MouseButton::Left, spot.x, spot.y);
  robot.rig().input().release(platform::MouseButton::Left, spot.x, spot.y);
  robot.server.log();
  robot.step();
  EXPECT_EQ(phase(), Phase::Cast);
  robot.server.settle();
  EXPECT_NE(robot.server.log().find("FISHING_CASTING_REQ"), std::string::npos);
  await(Phase::Ready);
}

TEST_F(AtThePond, OldWhiskersSnapsALineThatIsNeverGiven) {
  platform::setRandom([] { return 0.9999; });
  hookOne();
  robot.hold(button(), 3000);
  await(Phase::Ready);
  robot.wait(100);
  robot.picture("lost");
  EXPECT_TRUE(robot.sees(play("label_hint_2")));
}

TEST_F(AtThePond, EveryRefusalLeadsBackToTheCast) {
  const int tooLittle = -29970;
  robot.server.next<CPacket_FISHING_CASTING_REQ>().refuse<CPacket_FISHING_CASTING_RES>(tooLittle);
  cast();
  robot.until([&] { return robot.sees("You do not have enough Brem."); });
  robot.back();
  EXPECT_EQ(phase(), Phase::Ready);

  robot.hold(button(), 60);
  await(Phase::Ready);
  robot.until([&] { return robot.sees(play("label_hint_1")); });

  robot.server.next<CPacket_FISHING_CATCH_FISH_REQ>().refuse<CPacket_FISHING_CATCH_FISH_RES>(tooLittle);
  platform::setRandom([] { return 0.0; });
  hookOne();
  robot.hold(button(), 2000);
  robot.until([&] { return robot.sees("You do not have enough Brem."); });
  robot.back();
  EXPECT_EQ(phase(), Phase::Ready);

  // Nobody has asked for these.
  const int dace = FishCID::names().value("silver_dace");
  robot.server.push("veteran", CPacket_FISHING_CASTING_RES{0, dace, 150});
  robot.server.push("veteran", CPacket_FISHING_CATCH_FISH_RES{0, dace, 150, 5});
  robot.wait(300);
  EXPECT_EQ(phase(), Phase::Ready);

  kv_UserDB::UserStatusModel().UpdateEquipLure({});
  robot.press(button());
  robot.until([&] { return robot.sees("You need a rod in your hand and a lure to go with it."); });
  robot.picture("no-lure");
}

TEST(OnTheWayToThePond, ALostConnectionIsTold) {
  TownRobot robot({.width = 568, .height = 320});
  robot.signIn();
  robot.server.dropAll();
  robot.until(kv_UIMgr::_existApplicationExit);
  Step_Fishing::SwitchStepToFishing(FishingPlaceCID::names().value("mill_pond"));
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); }, 20000);  // it gives way to the popup
  robot.tap("OK");
  EXPECT_TRUE(robot.rig().exits());
}

}  // namespace
