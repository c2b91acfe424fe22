/*
 * Plays fishing at the mill pond with a running client and a test server: aiming, cast, wait,
 * bite, fight and result, and the refusals, silences and exits that can cut in. AtThePond signs in
 * and starts from the town; its tests then hold or release the button and await a phase before
 * they go on. Where the fish matters, platform::setRandom fixes the draw before the cast.
 * OnTheWayToThePond covers starts that fail before the pond is there.
 */
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/zone_tables.h"
#include "game/fishing/angler.h"
#include "game/town/step_hometown.h"
#include "player/items/item_model.h"
#include "player/pastimes/fishing_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/fishing_messages.h"
#include "support/changed_row.h"
#include "support/robot/sight.h"

namespace {

int millPond() { return FishingPlaceCID::names().value("mill_pond"); }

// On the miller's jetty.
struct AtThePond : Angler {
  // This stands in SetUp and not in a constructor, because ASSERT_TRUE returns from the function
  // it is in, which a constructor does not allow.
  void SetUp() override {
    signInReady();
    ASSERT_TRUE(Step_Hometown::running()->OnStartFishing(millPond()));
    awaitPond();
  }
};

TEST_F(AtThePond, ADaceIsPulledOut) {
  // A draw of 0 brings the silver dace that is expected below.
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
  // The player arrives with five lures, and the cast has already taken one when the fish bites.
  EXPECT_EQ(robot.text(play("label_lures")), "4");

  robot.press(button());
  robot.wait(400);
  robot.picture("fight");
  // The button stays down until the result is there, since holding it is what wears the fish out.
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

TEST_F(AtThePond, ADoubleTapCastsOnce) {
  // One lure a round: from 5 to 4, then from 4 to 3. If the second tap, 120 ms after the first,
  // were a cast of its own, the first round would already show 3.
  for (const char* const lures : {"4", "3"}) {
    const kv_Point spot = robot.press(button());
    robot.release(), robot.wait(120), robot.tapAt(spot);
    robot.wait(800);
    EXPECT_EQ(robot.text(play("label_lures")), lures);
    await(Phase::Ready);
  }
}

TEST_F(AtThePond, ATapWithinTheFrameOfAnAnswerIsACast) {
  // The rig's raw input takes window coordinates, so the point is converted once here.
  const kv_Point spot = sight::toWindow(robot.press(button()));
  robot.release();
  for (int frame = 0; frame < 50; ++frame) {  // the answer comes in one of them
    // Press and release both come before step(), so the client gets a whole tap within one frame.
    robot.rig().input().press(platform::MouseButton::Left, spot.x, spot.y);
    robot.rig().input().release(platform::MouseButton::Left, spot.x, spot.y);
    robot.step();
  }
  await(Phase::Ready);
  // The first cast brings the count from 5 to 4. Anything below 4 means that one of the fifty taps
  // became a cast too.
  EXPECT_LT(kv_UserDB::ItemModel().GetItemStackCount(itemNamed("fat_worm")), 4);
}

TEST_F(AtThePond, OldWhiskersSnapsALineThatIsNeverGiven) {
  // A draw just under 1 brings a fish that outlasts the line when the button is held for 3 s
  // without a pause.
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
  // Set up before the cast, and good for the next such request alone, so the later casts of this
  // test go through.
  robot.server.next<CPacket_FISHING_CASTING_REQ>().refuse<CPacket_FISHING_CASTING_RES>(tooLittle);
  cast();
  robot.until([&] { return robot.sees("You do not have enough coins."); });
  robot.back();
  EXPECT_EQ(phase(), Phase::Ready);

  // Held for 60 ms, the cast comes to nothing without a refusal: the angler is ready again and
  // sees a hint instead of a popup.
  robot.hold(button(), 60);
  await(Phase::Ready);
  robot.until([&] { return robot.sees(play("label_hint_1")); });

  robot.server.next<CPacket_FISHING_CATCH_FISH_REQ>().refuse<CPacket_FISHING_CATCH_FISH_RES>(tooLittle);
  platform::setRandom([] { return 0.0; });
  hookOne();
  robot.hold(button(), 2000);
  robot.until([&] { return robot.sees("You do not have enough coins."); });
  robot.back();
  EXPECT_EQ(phase(), Phase::Ready);

  // Nobody has asked for these.
  const int dace = FishCID::names().value("silver_dace");
  // Both answers report no error, yet they must not start a wait or show a result, because the
  // client has no request open.
  robot.server.push("veteran", CPacket_FISHING_CASTING_RES{0, dace, 150});
  robot.server.push("veteran", CPacket_FISHING_CATCH_FISH_RES{0, dace, 150, 5});
  robot.wait(300);
  EXPECT_EQ(phase(), Phase::Ready);

  // Without a lure the press itself is refused, before there is anything to release.
  kv_UserDB::UserStatusModel().UpdateEquipLure({});
  robot.press(button());
  robot.until([&] { return robot.sees("You need a rod in your hand and a lure to go with it. Ilse sells both."); });
  robot.picture("no-lure");
}

TEST_F(AtThePond, ASilentServerKeepsNobodyFromCastingAgain) {
  // It has to be longer than the client waits for an answer before it goes back to Ready by
  // itself.
  constexpr int PATIENCE_MS = 31000;
  platform::setRandom([] { return 0.0; });
  robot.server.next<CPacket_FISHING_CASTING_REQ>().ignore();
  cast();
  robot.wait(PATIENCE_MS);
  EXPECT_EQ(phase(), Phase::Ready);
  robot.server.next<CPacket_FISHING_CATCH_FISH_REQ>().ignore();
  hookOne();
  robot.hold(button(), 2000);
  robot.wait(PATIENCE_MS);
  EXPECT_EQ(phase(), Phase::Ready);
}

// What is under way is answered after that.
TEST_F(AtThePond, CanBeLeftAtAnyTime) {
  platform::setRandom([] { return 0.0; });
  for (const Phase last : {Phase::Aiming, Phase::Cast, Phase::Waiting, Phase::Fight, Phase::Ended, Phase::Result}) {
    SCOPED_TRACE(int(last));
    // This relies on the order of the phases: up to Waiting a cast is enough, while from Fight on
    // a fish must have bitten and the button must be held again.
    if (last == Phase::Aiming) robot.press(button());
    else if (last < Phase::Fight) cast();
    else hookOne(), robot.press(button());
    await(last);
    robot.client().LeaveRunning();
    robot.release();
    // The answer to whatever was under way arrives here, with the pond already left. The next
    // visit must show no trace of it.
    robot.server.settle();
    robot.wait(100);
    Step_Fishing::SwitchStepToFishing(millPond());
    awaitPond();
    EXPECT_EQ(phase(), Phase::Ready);
    EXPECT_EQ(robot.hudSet(), HUDCID::Fishing_Basic);
    EXPECT_FALSE(robot.sees(result("btn_ok")));
  }
}

struct OnTheWayToThePond : testing::Test {
  OnTheWayToThePond() { robot.signIn(); }
  TownRobot robot{{.width = 568, .height = 320}};
};

TEST_F(OnTheWayToThePond, APlaceThatCannotBeBuiltLeadsHome) {
  // Kept to tell the new home step from the old one. There may be no running step in between, so
  // the wait below asks for that first.
  const kv_Ref before = Step_Hometown::running();
  const ChangedRow zone(kv_DataFactory::ZoneEx().Get(ZoneCID::names().value("mill_pond")));
  // With this start the zone cannot be built. OnStartFishing still accepts the place, so the
  // failure shows up later, on the way.
  zone->m_nStart_SectorIndex = 4;
  ASSERT_TRUE(before->OnStartFishing(millPond()));
  robot.until([&] { return Step_Hometown::running() && Step_Hometown::running() != before.get(); });
  robot.tap("OK");
}

TEST_F(OnTheWayToThePond, ALostConnectionIsTold) {
  robot.server.dropAll();
  // The popup about the lost connection is already due before the switch, so the loading that
  // follows must not keep it hidden.
  robot.until(kv_UIMgr::_existApplicationExit);
  Step_Fishing::SwitchStepToFishing(millPond());
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); }, 20000);  // it gives way to the popup
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

}  // namespace
