/*
 * Plays the repair store through its screens: things are picked, the price is confirmed in a
 * second screen, and a third one shows the result. The fixture signs in a veteran with a blunt
 * sword and a blunt amulet and opens the store. Several tests script the server to refuse, delay
 * or swallow a repair request or to cut the connection, and then check sharpness, price and what
 * is still enabled. Such a script must be queued before confirm(), which sends the requests.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/building_tables.h"
#include "effect/effect_mgr.h"
#include "game/items/stores/store_repair_screen.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/menu/navi_handler.h"
#include "platform/clock.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "support/journeys/town_robot.h"
#include "support/living_effects.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

constexpr std::uint32_t AMULET = 110;

// The veteran's sword is blunt at 80 of 100, which costs 20 and 2 a point.
struct RepairStore : testing::Test {
  explicit RepairStore(const RigOptions& options = {}) : robot(options) {
    // The amulet must be in the account before the sign-in, which brings the gear to the client.
    robot.server.account("veteran").m_vecGear.push_back({itemNamed("spring_amulet"), AMULET, 0, 10});
    robot.signIn("veteran");
    visit();
  }
  // The random source is global, so a test that has fixed it would otherwise pass it on to the
  // next one.
  ~RepairStore() override { platform::setRandom(nullptr); }

  void visit() {
    const auto forge = BuildingLevelCID::names().value("forge_1");
    NaviHandler::INSTANCE().OnUI_StoreRepair(kv_DataFactory::BuildingLevelInfoData().Get(forge));
    robot.until([&] { return robot.isOpen(Id::StoreRepair); });
    robot.wait(400);
  }
  // Returns right after the second tap without waiting for the server, so callers wait for the
  // result themselves.
  void confirm() {
    robot.tap(Id::StoreRepair, "btn_confirm");
    robot.wait(400);
    robot.picture("question");
    robot.tap(Id::StoreRepair_Confirm, "btn_confirm");
  }
  static int sharpness(std::uint32_t uid) { return kv_UserDB::EquipModel().GetEquipItem(uid, true)->Sharpness(); }
  static int brem() { return kv_UserDB::UserStatusModel().Brem(); }
  bool canConfirm() { return robot.control({Id::StoreRepair, "btn_confirm"}).IsEnable(); }

  TownRobot robot;
};

TEST_F(RepairStore, WhatIsPickedBecomesSharpForItsPrice) {
  robot.picture("store");
  EXPECT_FALSE(canConfirm());
  robot.tap(Id::StoreRepair, "icon_weapon");
  robot.wait(300);
  // The sword lacks 20 points: 20 + 20 * 2 = 60.
  EXPECT_EQ(robot.text({Id::StoreRepair, "label_cost"}), "60");
  robot.picture("picked");
  const int before = brem();
  // A draw of 0.0 makes the bonus certain, which lifts the sword to 120 instead of 100.
  platform::setRandom([] { return 0.0; });
  confirm();
  robot.until([&] { return robot.isOpen(Id::StoreRepair_Result); });
  robot.wait(500);
  robot.picture("result");
  EXPECT_EQ(sharpness(NOTCHED_SWORD), 120);  // with a bonus
  EXPECT_EQ(brem(), before - 60);
  robot.tap(Id::StoreRepair_Result, "btn_close");
  robot.wait(400);
  EXPECT_FALSE(canConfirm());
  robot.picture("repaired");

  // The bonus goes on shining in the store, but the next result is not about the sword.
  const auto shines = [&](Id screen) {
    return kv_EffectMgr::INST->IsHasDepthType(&robot.control({screen, "icon_weapon"}), DepthType::front);
  };
  EXPECT_TRUE(shines(Id::StoreRepair));
  // The sword is already sharp, so only the amulet is left to be repaired.
  robot.tap(Id::StoreRepair, "btn_select_all");
  confirm();
  robot.until([&] { return robot.isOpen(Id::StoreRepair_Result); });
  robot.wait(500);
  robot.picture("second_result");
  EXPECT_FALSE(shines(Id::StoreRepair_Result));
}

TEST_F(RepairStore, TheResultFollowsANoticeThatComesAfterTheAnswer) {
  robot.tap(Id::StoreRepair, "icon_weapon");
  // The server keeps silent, so that the test can send the answer and the item notice itself, in
  // that order. The result opens on the answer alone and must take over the 100 once the notice is
  // there.
  robot.server.next<CPacket_RECOVER_ITEM_REQ>().ignore();
  confirm();
  robot.server.push("veteran", CPacket_RECOVER_ITEM_RES{0, NOTCHED_SWORD});
  robot.until([&] { return robot.isOpen(Id::StoreRepair_Result); });
  robot.server.push("veteran", CPacket_UPDATE_ITEM_W_NOTIFY{0, {{itemNamed("notched_sword"), NOTCHED_SWORD, 0, 100}}});
  robot.until([&] { return robot.text(Id::StoreRepair_Result, "label_weapon_sharpness_has") == "100"; });
}

TEST_F(RepairStore, TheResultGoesOnShiningWhileOtherDataChange) {
  robot.tap(Id::StoreRepair, "btn_select_all");
  confirm();
  robot.until([&] { return robot.isOpen(Id::StoreRepair_Result); });
  robot.wait(500);
  const std::vector<int> shining = livingEffects();
  EXPECT_GE(shining.size(), 2U) << "the sword and the amulet";
  // Announces a change that has nothing to do with the repaired things. The effects are compared
  // as a whole list, not just by number.
  kv_UserDB::UserStatusModel().changed();
  robot.wait(100);
  EXPECT_EQ(livingEffects(), shining);
}

// If both taps counted, the second would restore the old choice and with it the old cost, so a
// different cost proves that one was dropped. Each round works on the choice that the round before
// has left.
TEST_F(RepairStore, TheSecondOfADoubleTapDoesNotUndoTheFirst) {
  const Target amulet = ListHand(robot, {Id::StoreRepair, "list_accessory"}).row(1, "icon_item");
  for (const Target& thing : {Target(Id::StoreRepair, "btn_select_all"), {Id::StoreRepair, "icon_weapon"}, amulet}) {
    const std::string before = robot.text(Id::StoreRepair, "label_cost");
    // Measured once, so both taps hit the same point even if the first one changes the screen.
    const kv_Point spot = middleOf(robot, thing);
    robot.tapAt(spot), robot.tapAt(spot);
    robot.wait(400);
    EXPECT_NE(robot.text(Id::StoreRepair, "label_cost"), before) << thing.name;
  }
}

TEST_F(RepairStore, OneOfABatchMayFail) {
  robot.tap(Id::StoreRepair, "btn_select_all");
  // Only the first request is refused; the other one is answered as usual.
  robot.server.next<CPacket_RECOVER_ITEM_REQ>().refuse<CPacket_RECOVER_ITEM_RES>(-1);
  confirm();
  robot.until([&] { return robot.sees("This could not be repaired."); });
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(Id::StoreRepair_Result)) << "first the reason";
  robot.tap("OK");
  robot.until([&] { return robot.isOpen(Id::StoreRepair_Result); });
  robot.picture("one_repaired");
  // Adds two comparisons, so exactly one thing must have stayed blunt, whichever was sent first.
  EXPECT_EQ((sharpness(NOTCHED_SWORD) == 80) + (sharpness(AMULET) == 10), 1);
}

TEST_F(RepairStore, AStoreThatWasLeftBeforeTheAnswerWorksAgain) {
  robot.tap(Id::StoreRepair, "btn_select_all");
  // The answer is held back for 2.5 seconds, until the store has been left and opened again. The
  // later wait of 3.5 seconds outlasts it.
  robot.server.next<CPacket_RECOVER_ITEM_REQ>().delay(2500);
  confirm();
  robot.wait(400);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::StoreRepair); });
  visit();
  robot.wait(3500);
  EXPECT_FALSE(robot.isOpen(Id::StoreRepair_Result));
  EXPECT_FALSE(robot.sees(Id::StoreRepair, "btn_select_all")) << "all is sharp";
  // The new visit must accept input, although the answer belonged to the earlier one.
  EXPECT_TRUE(robot.control({Id::StoreRepair, ""}).inputchildren);
}

// Only phones connect again by themselves.
struct RepairStoreOnPhone : RepairStore {
  RepairStoreOnPhone() : RepairStore({.phone = true}) {}
};

TEST_F(RepairStoreOnPhone, WhatIsMendedWhenTheConnectionBreaksIsNotPaidForAgain) {
  robot.tap(Id::StoreRepair, "btn_select_all");
  robot.wait(300);
  // A delay of 0 changes nothing but takes the first place in the queue, so that the connection
  // drops at the second request.
  robot.server.next<CPacket_RECOVER_ITEM_REQ>().delay(0);
  robot.server.next<CPacket_RECOVER_ITEM_REQ>().dropAfter();
  confirm();
  // Waits for the start of the recovery first; without this the next wait could end before it has
  // begun.
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  robot.wait(500);
  robot.picture("after_the_loss");
  // The random source is not fixed here, so a bonus may lift the sword above 100.
  EXPECT_GE(sharpness(NOTCHED_SWORD), 100);
  EXPECT_EQ(robot.text({Id::StoreRepair, "label_cost"}), "0");
  EXPECT_FALSE(canConfirm());
}

}  // namespace
