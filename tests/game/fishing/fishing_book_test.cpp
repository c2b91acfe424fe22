/*
 * Opens the fish book after catches pushed from the server and checks its counts, sizes and "new"
 * marks. Spots and fish are two lists of one screen: tapping a spot fills the fish list, so the
 * marks are read after a spot is chosen. Showing a fish uses up its mark, which makes the order of
 * opening, tapping and checking matter.
 */
#include "data/enums/screen_ids.h"
#include "data/tables/world/fishing_tables.h"
#include "player/pastimes/fishing_model.h"
#include "protocol/messages/fishing_messages.h"
#include "support/changed_row.h"
#include "support/robot/list_hand.h"
#include "support/stages/item_stage.h"
#include "ui/lists/list_control.h"

namespace {

using Id = UIFileCID;

struct FishBook : testing::Test {
  void open() {
    kv_UIMgr::INST->ckey_active(Id::FishBook);
    robot.until([&] { return robot.isOpen(Id::FishBook); });
    robot.wait(500);
  }
  void close() {
    kv_UIMgr::INST->ckey_deActive(Id::FishBook);
    robot.wait(500);
  }
  bool isMarked(const char* name, const char* mark) { return robot.sees(fish.reach(name, mark)); }

  ItemStage robot;
  ListHand spots{robot, {Id::FishBook, "list_fishing_spot"}}, fish{robot, {Id::FishBook, "list_fish"}};
};

TEST_F(FishBook, ShowsACatchAsNewOnce) {
  const int dace = FishCID::names().value("silver_dace"), whiskers = FishCID::names().value("old_whiskers");
  // Sizes travel in millimetres: 176 is shown as 17.6cm.
  robot.push(CPacket_FISHING_UPDATE_FISH_NOTIFY{{dace, 176, 1}});
  robot.push(CPacket_FISHING_UPDATE_FISH_NOTIFY{{whiskers, 1234, 1}});
  open();
  robot.picture("first");
  EXPECT_EQ(robot.text(Id::FishBook, "label_fish_type_count"), "2/6") << "one that swims in several waters counts once";
  EXPECT_EQ(fish.control().DataProvider().length(), 3);  // the far bank comes first, and is closed

  spots.tap("The mill");
  robot.wait(300);
  robot.picture("mill");
  EXPECT_EQ(robot.text(spots.row("The mill", "label_sub_text")), "2/6");
  EXPECT_TRUE(isMarked("Silver dace", "img_new"));
  EXPECT_EQ(robot.text(fish.reach("Silver dace", "label_size")), "17.6cm");
  EXPECT_FALSE(isMarked("Old Whiskers", "img_new"));  // the far bank has shown it
  EXPECT_TRUE(isMarked("Old Whiskers", "img_boss"));
  EXPECT_FALSE(isMarked("Pond perch", "group_fish_size"));

  // The answer is pushed before the tap, so the name and the 17.9cm record are there when the
  // details open.
  robot.push(CPacket_FISHING_FISH_BEST_RECORD_INFO_RES{0, dace, "Odile", 179});
  fish.tap("Silver dace", "icon_fish");
  robot.wait(500);
  robot.picture("dace");
  EXPECT_TRUE(robot.sees("Odile"));
  EXPECT_TRUE(robot.sees("17.9cm"));
  robot.tap("Good");
  robot.wait(500);
  EXPECT_FALSE(robot.sees("Odile"));

  close();
  open();
  spots.tap("The mill");
  robot.wait(300);
  EXPECT_FALSE(isMarked("Silver dace", "img_new"));
  EXPECT_FALSE(isMarked("Silver dace", "img_new_record"));
}

TEST_F(FishBook, AMarkBelowTheEndOfTheListIsKept) {
  const FishCID dace = FishCID::names().value("silver_dace"), perch = FishCID::names().value("pond_perch");
  const int pond = FishingPlaceCID::names().value("mill_pond");
  const ChangedRow water(kv_UserDB::FishingModel().GetFishSpawnInfo(pond));
  // Eight perch go ahead of the dace and put it ninth, below the end of what the list shows at
  // first.
  water->m_vecFish.assign(8, {perch});
  water->m_vecFish.push_back({dace});
  robot.push(CPacket_FISHING_UPDATE_FISH_NOTIFY{{dace, 176, 1}});
  open();
  spots.tap("The mill");
  robot.wait(300);
  const auto isNew = [&] { return kv_UserDB::FishingModel().IsFishNewCatch(dace); };
  EXPECT_TRUE(isNew());
  // Looking for the mark brings the row into view, which counts as showing it; shortly after, the
  // model drops the mark. The check of the model therefore has to come before this one.
  EXPECT_TRUE(isMarked("Silver dace", "img_new"));
  robot.wait(100);
  EXPECT_FALSE(isNew());
}

}  // namespace
