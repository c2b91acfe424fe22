/*
 * Plays one whole fishing trip as a player would: from the world map to the mill, through fetching
 * and mending the gear, to a lost fish, a caught one, the book and the bag. The single test calls
 * the steps in order, and they lean on each other: the rod taken in the first is the blunt one
 * mended in the second, and the dace landed in the third is what the book and the bag show. The
 * test sets the dice, so the catch does not depend on luck.
 */
#include "game/fishing/angler.h"
#include "game/fishing/fishing_equip_popup.h"
#include "game/fishing/fishing_main_screen.h"
#include "game/items/item_rows.h"
#include "game/town/step_hometown.h"
#include "support/journeys/on_the_worldmap.h"
#include "ui/lists/list_control.h"

namespace {

using Id = UIFileCID;

// From an empty hand to a fish in the bag.
struct Fishing : Angler {
  void SetUp() override {
    robot.server.account("veteran").m_vecGear.push_back({itemNamed("cane_rod"), ROD, 1, 0});  // in the bag, and blunt
    robot.signIn();
  }

  void tap(const Target& target) {
    robot.tap(target);
    robot.wait(500);
  }
  void awaitPlace() {  // at the mill, before the start
    robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
    robot.wait(500);
    EXPECT_EQ(robot.text(Id::FishingConfirm, "txt_mission_name"), "The mill pond");
  }
  void returnToPlace() {  // from a trip that began there
    robot.tapHud(HudItemId::BACK);
    awaitPlace();
  }
  // Works from the open fishing screen. The choice of gear is a part of that screen, so it is
  // reached through EquipUI() and not by an id.
  void choose(const char* button, const char* item) {
    tap({Id::FishingMain, button});
    kv_CoreLayerUI& choice = *kv_OpenScreen<FishingMain_UI>(Id::FishingMain)->EquipUI();
    ListHand(robot, {choice, "list_equip_item"}).tap(item);
    tap({choice, "btn_change"});
    // The change is done when the choice has closed and no loading bar is left; going on sooner
    // would tap into the wait.
    robot.until([&] { return !choice.IsActivated() && !qd_LoadingBarHelper::NowSemiLoading(); });
  }

  void takeRodAndWorm();
  void mendTheRod();
  void loseOneAndLandTheNext();
  void lookIntoTheBook();
};

void Fishing::takeRodAndWorm() {
  tap({Id::FishingConfirm, "btn_start"});
  EXPECT_TRUE(robot.sees("You need a rod in your hand and a lure to go with it. Ilse sells both."));
  robot.picture("no rod");
  tap("Close");
  tap({Id::FishingConfirm, "btn_equip"});
  robot.until([&] { return robot.isOpen(Id::FishingMain); });
  robot.wait(500);
  choose("btn_change_rod", "Cane rod");
  choose("btn_change_lure", "Fat worm");
  robot.picture("rod and worm");
  returnToPlace();
}

// The start is refused again, now for the blunt rod, and the refusal itself leads to the repair
// store.
void Fishing::mendTheRod() {
  tap({Id::FishingConfirm, "btn_start"});
  robot.picture("a blunt rod");
  tap("Mend it");
  robot.until([&] { return robot.isOpen(Id::StoreRepair); });
  robot.wait(500);
  tap({Id::StoreRepair, "icon_rod"});
  robot.picture("at the repair store");
  tap({Id::StoreRepair, "btn_confirm"});
  tap({Id::StoreRepair_Confirm, "btn_confirm"});
  robot.until([&] { return robot.isOpen(Id::StoreRepair_Result); });
  robot.wait(500);
  tap({Id::StoreRepair_Result, "btn_close"});
  returnToPlace();
}

void Fishing::loseOneAndLandTheNext() {
  // The dice stay as set until they are set again or TearDown() resets them, so a value must be in
  // place before the cast it is meant for.
  platform::setRandom([] { return 0.9999; });
  hookOne();
  robot.hold(button(), 3000);  // Old Whiskers snaps the line
  await(Phase::Ready);
  robot.picture("lost");

  platform::setRandom([] { return 0.0; });
  hookOne();
  robot.tap(TownRobot::hudItem(HudItemId::PAUSE));
  robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
  robot.wait(500);
  robot.picture("pause");
  tap({Id::FishingConfirm, "btn_resume"});
  // Pausing must not lose the bite: after the resume the phase is still Bite, and pullOut() relies
  // on that.
  EXPECT_EQ(phase(), Phase::Bite);
  pullOut();
  robot.picture("caught");
  tap("Into the basket");
  await(Phase::Ready);
}

void Fishing::lookIntoTheBook() {
  ListHand spots(robot, {Id::FishBook, "list_fishing_spot"}), fish(robot, {Id::FishBook, "list_fish"});
  // The first look shows the mark and uses it up, and the loop then leaves the book to open it
  // afresh. After the second look the book stays open for the tap on the dace below.
  for (const bool isNew : {true, false}) {
    robot.open(Id::FishBook);
    robot.wait(500);
    spots.tap("The mill");
    robot.wait(500);
    robot.picture("book");
    EXPECT_EQ(robot.sees(fish.reach("Silver dace", "img_new")), isNew);
    EXPECT_EQ(robot.text(fish.reach("Silver dace", "label_size")), "8.0cm");
    EXPECT_FALSE(robot.sees(fish.reach("Old Whiskers", "group_fish_size")));
    if (isNew) robot.goToRoot();
  }
  fish.tap("Silver dace", "icon_fish");
  robot.wait(500);
  robot.picture("silver dace");
  EXPECT_EQ(robot.text(Target::inPopup("label_best_user")) + ' ' + robot.text(Target::inPopup("label_best_size")),
            "veteran 8.0cm");
  tap("Good");
}

TEST_F(Fishing, FromAnEmptyHandToAFishInTheBag) {
  robot.open(Id::Worldmap);
  OnTheWorldmap::tapSpot(robot, "mill");
  robot.tap(Id::WorldmapMissionList, "btn_fish");
  awaitPlace();
  takeRodAndWorm();
  mendTheRod();
  robot.picture("place");
  robot.tap(Id::FishingConfirm, "btn_start");
  awaitPond();
  loseOneAndLandTheNext();

  robot.back();
  robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
  robot.wait(500);
  robot.tap(Id::FishingConfirm, "btn_stop_fishing");
  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  lookIntoTheBook();
  robot.open(Id::InventoryNew);
  robot.wait(500);
  robot.picture("bag");
  const auto& rows = ListHand(robot, {Id::InventoryNew, "list_item"}).control().DataProvider();
  int dace = 0;
  // The comparison adds one for each dace found, so a catch put in the bag twice would give 2.
  for (int i = 0; i < rows.length(); ++i)
    dace += rows.getItemAt<ItemRow>(i)->item->itemCID() == itemNamed("silver_dace");
  EXPECT_EQ(dace, 1);
}

}  // namespace
