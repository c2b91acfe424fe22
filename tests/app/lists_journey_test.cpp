/*
 * Drives lists on six screens through a robot that taps, drags and flings, and checks what the
 * rows show, where scrolling comes to rest and which rows are selected. A test opens a screen,
 * gives its list a row class and data through fill, and works on through the returned hand. The
 * tile classes turn an item into labels, icons and a selection mark. A screen must be open before
 * its list is looked up, and the row class comes with the data, since a list with items and no row
 * class is reported as trouble.
 */
#include <fmt/format.h>
#include <gtest/gtest-spi.h>

#include "data/enums/screen_ids.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/lists/page_controller.h"
#include "ui/ui_mgr.h"

namespace {

using Texts = std::vector<std::string>;

constexpr UIFileCID LEDGER = 1000, CAROUSEL = 1001, TABS = 1002, STORE = 1003, BAG = 1004, MAILBOX = 1005;

// Store, bag and mailbox as plain layers, which these tests fill.
constexpr ScreenDef SCREENS[] = {
    {LEDGER, "media/ui/bin/test/long_list.ui.xml", UILayerGroup::NORMAL},
    {CAROUSEL, "media/ui/bin/test/carousel.ui.xml", UILayerGroup::NORMAL},
    {TABS, "media/ui/bin/test/tabs.ui.xml", UILayerGroup::NORMAL},
    {STORE, "media/ui/bin/vuv_store_buy.ui.xml", UILayerGroup::NORMAL},
    {BAG, "media/ui/bin/home_inventory_new.ui.xml", UILayerGroup::NORMAL},
    {MAILBOX, "media/ui/bin/vuv_postbox.ui.xml", UILayerGroup::NORMAL},
};

struct Goods {
  std::string name;
  const char* category;
  int icon, price;
};

// The tests lean on the number and order of these eleven entries: "Brook sword" is the first,
// "Walking stick" the last at index 10, and three copies make the 33 tiles of the bag.
const std::vector<Goods> GOODS = {
    {"Brook sword", "ITEM_WEAPON", 1, 1200},  {"Heron bow", "ITEM_WEAPON", 15, 2400},
    {"Mill cleaver", "ITEM_WEAPON", 4, 6500}, {"Hazel wand", "ITEM_WEAPON", 5, 40},
    {"Trident", "ITEM_WEAPON", 8, 3100},      {"Boxing glove", "ITEM_WEAPON", 9, 60},
    {"Banjo", "ITEM_WEAPON", 11, 900},        {"Fiddle", "ITEM_WEAPON", 12, 950},
    {"Boat hook", "ITEM_WEAPON", 7, 300},     {"Twin blades", "ITEM_WEAPON", 2, 4100},
    {"Walking stick", "ITEM_WEAPON", 13, 5},
};

// It hides without an item.
template <class Item>
class Tile : public kv_TileControl {
  // The base takes the item first, because dataAs is asked right afterwards. A null result hides
  // the tile and skips show, so show can rely on having an item. Being final, this leaves
  // subclasses only show and mark to fill in.
  void setData(kv_ListItem item) final {
    kv_TileControl::setData(item);
    SetVisible_NoAnim(dataAs<Item>());
    if (const Item* shown = dataAs<Item>()) show(*shown);
  }
  bool isSelect() const final { return selected; }
  // The assignment inside the call stores the new state and passes it on, so isSelect and the
  // drawn mark agree.
  void onSelect() final { mark(selected = true); }
  void onRemoveSelect() final { mark(selected = false); }

  virtual void show(const Item& item) = 0;
  virtual void mark(bool on) { Set_UIControlVisible("panel_selected", on); }
};

class TabTile final : public Tile<std::string> {
  void show(const std::string& name) override { Set_UIButtonText("btn_category", 0, name); }
  // A chosen tab is told by its disabled button, hence the negation: selected means not enabled.
  void mark(bool on) override { Set_UIEnable("btn_category", !on); }
};

class StoreTile final : public Tile<Goods> {
  void show(const Goods& goods) override {
    Set_UIItemIcon_Category_Index("icon_item", goods.category, goods.icon);
    Set_UILabelText("label_name", goods.name);
    // The icon number doubles as the level, so "Brook sword" with icon 1 reads "Level 1".
    Set_UILabelText("label_level", fmt::format("Level {}", goods.icon));
    Set_UILabelText("label_class", "Class: Any");
    Set_UILabelText("label_cost", std::to_string(goods.price));
  }
};

class BagTile final : public Tile<Goods> {
  void show(const Goods& goods) override { Set_UIItemIcon_Category_Index("icon_item", goods.category, goods.icon); }
};

class GiftTile final : public Tile<Goods> {
  void show(const Goods& goods) override {
    Set_UIItemIcon_Category_Index("icon_Item", goods.category, goods.icon);
    Set_UIControlVisible("mark_new", dataIndex == 0);
    Set_UILabelText("label_tiemname", goods.name);
    Set_UILabelText("label_item_tip", "With thanks from the miller");
    // Two days fewer for each row: index 0 gives 29 and index 10, the last of GOODS, gives 9. From
    // index 15 on the number would be negative.
    Set_UILabelText("label_timelimit", fmt::format("{} days left", 29 - 2 * dataIndex));
  }
  // Gifts draw no mark, though Tile still records the selection.
  void mark(bool) override {}
};

struct ListsJourney : testing::Test {
  ListsJourney() { robot.start(); }

  // Waits until the screen is open, because its root, asked for by an empty id, is looked up right
  // after. The cast is unchecked, so the id must belong to a screen whose root is a
  // kv_CoreLayerUI.
  kv_CoreLayerUI& open(UIFileCID id) {
    kv_UIMgr::INST->ckey_active(id);
    robot.until([&] { return robot.isOpen(id); });
    auto& screen = static_cast<kv_CoreLayerUI&>(robot.control({id, ""}));
    screen.isPatternBG = true;
    return screen;
  }
  // Returns the hand by value, so a call can be chained, as the tap on the first tab does.
  template <class Row, class Items>
  ListHand fill(UIFileCID screen, const std::string& id, const Items& items) {
    ListHand hand(robot, {screen, id});
    hand.control().setItemRendererClass<Row>();
    hand.control().DataProvider().Set(items);
    return hand;
  }
  // "Entry 1", "Entry 2" …, whose buttons tell their number.
  std::vector<kv_ListItem> numbered(const std::string& name, int count) {
    std::vector<kv_ListItem> items;
    // Names count from 1 and rows from 0: "Entry 31" sits at index 30 and its button pushes 31.
    // The handlers keep the fixture's address, so they must not run once it is gone.
    for (int i = 1; i <= count; ++i)
      items.push_back(kv_Make<kv_FormItem>(std::vector<kv_UIValue>{fmt::format("{} {}", name, i)},
                                           std::vector<kv_UIHandler>{[this, i] { opened.push_back(i); }}));
    return items;
  }

  // Declared before robot and so destroyed after it: a handler that runs while the robot is torn
  // down still finds this vector.
  std::vector<int> opened;
  Robot robot{{.screens = SCREENS, .isSeen = true}};
};

TEST_F(ListsJourney, ALongListIsThrownStoppedAndPulledPastItsEnd) {
  open(LEDGER);
  ListHand ledger = fill<kv_ItemRenderer>(LEDGER, "list", numbered("Entry", 10000));
  kv_ListControl& list = ledger.control();
  const kv_Point middle = middleOf(robot, {LEDGER, "list"});

  ledger.fling(3);
  robot.wait(400);
  ASSERT_TRUE(list.isMoving());
  // Read before the tap, so the comparison below also shows that the touch itself carries the list
  // no further.
  const double stopped = list.verticalScrollPosition();
  EXPECT_GT(stopped, 800);
  robot.tapAt(middle);
  robot.picture("stopped");
  robot.wait(500);
  EXPECT_EQ(list.verticalScrollPosition(), stopped);

  // Jumps near the end, which leaves reach only a few of the 10000 rows to travel.
  list.scrollToIndex(9990);
  ledger.reach(9999);
  robot.pressAt(middle);
  // The finger stays down after pulling 200 upwards. The list has to follow by more than 40 past
  // its maximum, and only the release lets it return to exactly that maximum.
  robot.moveTo({middle.x, middle.y - 200}, 200);
  EXPECT_GT(list.verticalScrollPosition(), list.maxVerticalScrollPosition() + 40);
  robot.picture("pulled");
  EXPECT_EQ(ledger.texts().back(), "Entry 10000 Open") << "the row after it is empty";
  robot.release();
  ledger.awaitRest();
  EXPECT_EQ(list.verticalScrollPosition(), list.maxVerticalScrollPosition());
  EXPECT_EQ(ledger.texts().back(), "Entry 10000 Open");
}

TEST_F(ListsJourney, ADragFromAButtonScrollsAndATapOnItActs) {
  open(LEDGER);
  ListHand ledger = fill<kv_ItemRenderer>(LEDGER, "list", numbered("Entry", 60));
  // Index 3 is "Entry 4". If this drag also counted as a tap, a 4 would stand before the 31 in
  // opened below.
  robot.drag(ledger.row(3, "btn_open"), {0, -200});
  ledger.awaitRest();
  EXPECT_GT(ledger.control().verticalScrollPosition(), 150);

  // Goes far down, then back up by index and again by text; none of this travel may select a row.
  ledger.reach("Entry 55"), ledger.reach(41), ledger.reach("Entry 2");
  EXPECT_EQ(ledger.control().selectedIndex(), -1);
  ledger.tap("Entry 31", "btn_open");
  EXPECT_EQ(opened, std::vector{31});
  EXPECT_NE(robot.tree().find("ITEMRENDERER item 30 "), std::string::npos) << robot.tree();
}

TEST_F(ListsJourney, ACarouselIsPagedToItsTwentiethBanner) {
  kv_CoreLayerUI& screen = open(CAROUSEL);
  ListHand banners(robot, {CAROUSEL, "list"});
  kv_ListControl& list = banners.control();
  const auto pages = kv_Make<kv_ScrollPageController>(&list);
  fill<kv_ItemRenderer>(CAROUSEL, "list", numbered("Banner", 20));
  // The argument is a step and not a page number: two taps lead from "Banner 1" to "Banner 3".
  screen.onClick("btn_next", [&] { list.scrollThrowTo(1); });
  // Takes the images beside the list in pairs, one pair for a page, and asks the first of each
  // pair. Hidden images are counted too, or the numbers would shift. For the fifth image the
  // counter is 4 when tested and 5 afterwards, and 5 / 2 gives page 2.
  const auto litMarks = [&] {
    std::vector<int> lit;
    int image = 0;
    for (const auto& sibling : list.Parent()->Children())
      if (dynamic_cast<kv_ImageMaterial*>(sibling.get()) && image++ % 2 == 0 && sibling->visible())
        lit.push_back(image / 2);
    return lit;
  };

  robot.tap("Next"), robot.tap("Next");
  banners.awaitRest();
  EXPECT_EQ(banners.texts(), Texts{"Banner 3"});
  EXPECT_EQ(litMarks(), std::vector{2});
  robot.picture("third");

  // Seventeen swipes lead from "Banner 3" to "Banner 20". Resting after each one keeps a swipe
  // from starting in the middle of the previous turn.
  for (int page = 3; page < 20; ++page) robot.drag({CAROUSEL, "list"}, {-400, 0}, 160), banners.awaitRest();
  EXPECT_EQ(robot.box(banners.row("Banner 20")), robot.box({CAROUSEL, "list"}));
  EXPECT_EQ(litMarks(), std::vector{19});
  robot.picture("twentieth");
  banners.reach(17);
  EXPECT_EQ(litMarks(), std::vector{17});

  screen.close();
  open(TABS);
  EXPECT_FALSE(robot.sees("The second"));
  robot.tap("Charms");
  EXPECT_TRUE(robot.sees("The second"));
  robot.picture("tabs");
}

TEST_F(ListsJourney, AChosenRowOfTheStoreIsStillMarkedWhenItComesBack) {
  kv_CoreLayerUI& store = open(STORE);
  store.Set_UILabelText("label_npc_name", "Ilse");
  store.FindCustomId<kv_ImageLoadable>("img_npc_portrait")->setImage("media/portraits/ilse.png");
  fill<TabTile>(STORE, "list_category", Texts{"All", "Weapons", "Charms", "Clothes", "Fishing", "Materials"})
      .tap("All");
  std::vector<Goods> stock = GOODS;
  // Adds nineteen copies of the last item to make the list long enough to scroll. "Brook sword"
  // stays unique, so the tap by name means one row.
  stock.resize(30, GOODS.back());
  ListHand goods = fill<StoreTile>(STORE, "list_item", stock);

  goods.tap("Brook sword", "label_name");
  // Sends the selected row out of view. A tile that now shows another item must not keep its mark.
  goods.reach(29);
  EXPECT_FALSE(robot.sees(goods.row(0)));
  for (const auto& row : goods.control().Children()) EXPECT_FALSE(robot.sees({*row, "panel_selected"}));
  EXPECT_TRUE(robot.sees(goods.reach(0, "panel_selected")));
  // Anything still moving would make the two pictures differ by itself.
  robot.wait(1500);
  const auto before = robot.picture("store");

  // Pickers reset at every tap: nothing may blink.
  goods.control().DataProvider().Set(stock), goods.control().setSelectedIndex(0);
  // No step or wait comes before this draw, so the first frame after the reset has to match.
  EXPECT_TRUE(
      std::ranges::equal(platform::encodePng(robot.rig().draw()->pixels()), platform::encodePng(before->pixels())));
}

TEST_F(ListsJourney, SeveralTilesOfTheBagAreSelected) {
  kv_CoreLayerUI& screen = open(BAG);
  screen.DataFormContainer().setDataFormSource({33, 60});
  screen.Set_UIButtonText("btn_sort", 0, "By grade");
  fill<TabTile>(BAG, "list_category",
                Texts{"All", "Equipment", "Costumes", "Decorations", "Materials", "Rods", "Lures", "Fish"})
      .tap(0);
  std::vector<Goods> owned;
  // Three times eleven gives the 33 of the data form above, with 32 as the last index.
  for (int i = 0; i < 3; ++i) owned.insert(owned.end(), GOODS.begin(), GOODS.end());
  ListHand bag = fill<BagTile>(BAG, "list_item", owned);
  bag.control().multiSelection = true;
  bag.control().beginMultiSelect();

  // The second tap on 9 takes it out again. The others stay in the order of their taps, not of
  // their indices: 32, 2, 11.
  for (const int index : {9, 32, 2, 9, 11}) bag.tap(index);
  EXPECT_EQ(bag.control().selectedIndices(), (std::vector{32, 2, 11}));
  for (const int index : {2, 9, 11}) EXPECT_EQ(robot.sees(bag.row(index, "panel_selected")), index != 9);
  robot.wait(1500);
  robot.picture("bag");
}

TEST_F(ListsJourney, TheMailboxShowsItsGifts) {
  kv_CoreLayerUI& mailbox = open(MAILBOX);
  mailbox.Set_UIEnable("btn_gift_box", false);
  mailbox.Set_UILabelText("label_noti_mail", "2"), mailbox.Set_UILabelText("label_noti_gift", "11");
  mailbox.Set_UILabelText("label_cur_num", "11"), mailbox.Set_UILabelText("lb_max_num", "/200");
  ListHand gifts = fill<GiftTile>(MAILBOX, "list_gift", GOODS);
  robot.wait(300);
  robot.picture("mailbox");
  EXPECT_EQ(gifts.texts().size(), 4u);
  // The eleventh gift is not among the four rows on show, so reach scrolls to it first; 29 - 2 *
  // 10 is 9.
  EXPECT_EQ(robot.text(gifts.reach("Walking stick", "label_timelimit")), "9 days left");
}

TEST_F(ListsJourney, TheRobotFailsOnARowThatItCannotReach) {
  open(LEDGER);
  ListHand ledger = fill<kv_ItemRenderer>(LEDGER, "list", numbered("Entry", 20));
  // A failed reach both records a failure and throws. EXPECT_THROW catches the exception here, so
  // that EXPECT_NONFATAL_FAILURE around the call can examine the recorded text.
  const auto reach = [&](const ListHand::Row& row) { EXPECT_THROW(ledger.reach(row), testing::AssertionException); };
  EXPECT_NONFATAL_FAILURE(reach("Entry 21"), "no row shows that text");
  // Index 19 is the last of twenty rows and does exist; with scrolling off, reach cannot bring it
  // into view.
  ledger.control().verticalScrollPolicy = kv_Scroller::SCROLL_POLICY_OFF;
  EXPECT_NONFATAL_FAILURE(reach(19), "the list does not move");
}

TEST_F(ListsJourney, AListWithoutARowClassIsTrouble) {
  // Announced before the trouble arises; the step at the end lets the list handle its two items.
  robot.expect(Trouble::LIST, "list");
  open(LEDGER).FindCustomId<kv_ListControl>("list")->DataProvider().Set(std::vector{1, 2});
  robot.step();
}

}  // namespace
