/*
 * Opens detail views of items and fellows from a tap on an icon and checks which document is
 * loaded, what it shows and how it goes away. Each test stores the call to make, and the tap
 * handler of the screen runs it, so the view opens while a touch is being handled. The topmost
 * active screen is then taken as the view. Closing takes time, so the tests wait until that screen
 * is no longer a detail view before they go on.
 */
#include "game/fillers/items/detail_view.h"

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "rules/fishing_helper.h"
#include "support/changed_row.h"
#include "support/stages/item_stage.h"
#include "ui/controls/entity_renderer.h"

namespace {

using namespace ItemDetailViewHelper;

struct DetailViews : testing::Test {
  DetailViews() {
    // The count goes up before the call, so during and after the first tap it is 1.
    screen.onClick("item_0", [this] { ++taps, onTap(); });
  }
  // Null when something other than a detail view is on top, which is how the tests recognise a
  // closed one.
  static DetailView* view() { return dynamic_cast<DetailView*>(kv_UIMgr::INST->ActivatedUIs().back().get()); }
  // Cuts at the first underscore only, so a name such as "fishing_rod.ui.xml" keeps its own.
  static std::string document() { return view() ? view()->GetRes().substr(view()->GetRes().find('_') + 1) : ""; }
  void tapFor(std::function<void()> show, const std::string& picture) {
    onTap = std::move(show);
    robot.tap({screen, "item_0"});
    robot.wait(300);
    robot.picture(picture);
  }
  void awaitClosed() {
    robot.until([] { return !view(); });
  }

  ItemStage robot;
  kv_CoreLayerUI& screen = robot.open("item_icons");
  std::function<void()> onTap;
  int taps = 0;
};

TEST_F(DetailViews, ATapOpensTheViewOfItsItemWhichClosesInThreeWays) {
  const struct {
    const char* key;
    std::uint32_t uid;
    const char *document, *name;
    bool hasStats;
  } items[] = {{"brook_sword", BROOK_SWORD, "weapon.ui.xml", "Brook sword", true},
               {"notched_sword", 0, "weapon.ui.xml", "Notched sword", true},
               {"copper_ring", COPPER_RING, "default.ui.xml", "Copper ring", true},
               {"wolf_fang", 1, "default.ui.xml", "Wolf fang", false},
               {"festival_dress", 0, "setcostume.ui.xml", "Festival dress", false},
               {"cane_rod", 0, "fishing_rod.ui.xml", "Cane rod", false},
               {"fat_worm", 3, "fishing_lure.ui.xml", "Fat worm", false},
               {"mud_eel", 0, "fishing_fish.ui.xml", "Mud eel", false}};
  // Measured while the icon is still uncovered, for the tap outside the view later on.
  const kv_Rectangle below = robot.box({screen, "item_0"});
  for (const auto& item : items) {
    // A false result does not tell whether a view opened: it comes back here, where one does, and
    // during loading, where none does.
    tapFor([&] { EXPECT_FALSE(Show(nullptr, itemNamed(item.key), item.uid)); }, item.key);
    ASSERT_EQ(document(), item.document);
    EXPECT_EQ(robot.text({*view(), "label_name"}), item.name);
    EXPECT_EQ(robot.sees({*view(), "label_equip_slot"}), item.hasStats) << item.key;
    EXPECT_EQ(robot.sees({*view(), "group_weapon_skill_info"}), item.uid == BROOK_SWORD) << item.key;
    const kv_Rectangle paper = robot.box({*view(), "label_desc"});
    // A tap on the view itself must leave it open.
    robot.tapAt({paper.x + 5, paper.y + 5}), robot.wait(200);
    ASSERT_TRUE(view());
    // The count starts at 1, so the ways take turns as back key, tap outside, close button.
    if (taps % 3 == 0) robot.tap({*view(), "btn_close"});
    else if (taps % 3 == 1) robot.back();
    else robot.tapAt({below.x + 10, below.y + 10});
    awaitClosed();
  }
  // The tap outside lands on the icon below. Had it gone through to the icon, the count would be
  // higher than the number of items.
  EXPECT_EQ(taps, int(std::size(items)));
}

TEST_F(DetailViews, AFishWithoutAFavouriteLureDoesNotTakeTheLastOnes) {
  const int eel = itemNamed("mud_eel");
  tapFor([eel] { Show(nullptr, eel); }, "fish_with_favourite");
  EXPECT_EQ(robot.text({*view(), "label_favorite_lure"}), "Worm");
  robot.back();
  awaitClosed();
  ChangedRow fish(kv_DataFactory::FishInfo().Get(kv_FishingHelper::ConvItemCidToFishCid(eel)));
  // The view with "Worm" has to come first: a filler that skips an empty favourite would leave
  // that text standing instead of "-".
  fish->m_Lure.m_eLure_Prefer_CID = 0;
  tapFor([eel] { Show(nullptr, eel); }, "fish_without_favourite");
  EXPECT_EQ(robot.text({*view(), "label_favorite_lure"}), "-");
}

TEST_F(DetailViews, OnlyThePlayersOwnFellowShowsExperience) {
  const int bram = FellowCID::names().value("bram"), odile = FellowCID::names().value("odile");
  // Has the same unique id as the player's fellow but a different content id, so a lookup by
  // unique id alone would wrongly show experience.
  const CFellowData foreign{.m_FellowUID = BRAM,
                            .m_FellowCID = odile,
                            .m_ClassCID = ClassCID::names().value("minstrel"),
                            .m_sLevel = 9,
                            .m_sClassLevel = 1};
  const std::pair<const char*, std::function<void()>> fellows[] = {
      {"own", [&] { ShowFellowInfo(bram, BRAM); }},
      {"by_content_id", [&] { ShowFellowInfo(odile); }},
      {"foreign", [&] { ShowFellowInfoByData(odile, &foreign); }}};
  for (const auto& [name, show] : fellows) {
    tapFor(show, name);
    ASSERT_EQ(document(), "fellow.ui.xml");
    EXPECT_EQ(robot.sees({*view(), "group_exp"}), taps == 1);
    EXPECT_TRUE(view()->FindCustomId<kv_UIEntityRenderer>("entity_fellow")->GetTargetEntity());
    robot.back();
    awaitClosed();
  }
  ShowFellowInfo(9999);
  EXPECT_FALSE(view());
}

TEST_F(DetailViews, TheHelperOutlivesItsViews) {
  const int fang = itemNamed("wolf_fang");
  // The plus turns the lambda into a function pointer, so that it fits in one list with the two
  // functions. Asking for an unknown item returns true and closes the open view.
  for (const auto end : {DestroyAll, CloseAll, +[] { EXPECT_TRUE(Show(nullptr, 9999)); }}) {
    ShowAt({}, fang);
    // Hiding right after showing does not close the view, which is still there 300 ms later.
    Hide();
    robot.wait(300);
    ASSERT_TRUE(view());
    end();
    awaitClosed();
  }
  Show(nullptr, fang);
  // Destroys the screens without telling the helper, which must then be able to open a new view.
  kv_UIMgr::INST->DestoryForce();
  robot.open("item_icons");
  Show(nullptr, fang);
  EXPECT_EQ(document(), "default.ui.xml");

  DestroyAll();
  qd_LoadingBarHelper::StartLoading();
  // While loading runs, neither kind of view may open.
  EXPECT_FALSE(Show(nullptr, fang) || ShowFellowInfo(1) || view());
}

}  // namespace
