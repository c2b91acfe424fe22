/*
 * Tests the bag in its newer and its older form: listing, sorting, selling, scrolling and buying
 * room. The fixture remembers which screen is open, and on() turns a control's name into a target
 * on that screen, so the same helpers serve both. After an action that reaches the server,
 * answered() must run before the client's stacks and money are compared. Most expectations rest on
 * shown(), which writes each tile as uid and count.
 */
#include <fmt/format.h>

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/player_tables.h"
#include "game/items/inventory_screen.h"
#include "game/items/old_inventory_screen.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/item_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

constexpr std::uint32_t FANGS = 1;

struct Inventory : testing::Test {
  // A tile holds at most 99, so 250 fangs appear as 99, 99 and 52, all with the same uid.
  Inventory() { kv_FirstWith(veteran().m_vecStack, &CItemSData::m_uid, FANGS)->m_nstack = 250; }

  Account& veteran() { return robot.server.account("veteran"); }
  auto& status() { return veteran().m_User.m_StatusInfo; }
  Target on(const std::string& control) {
    // The older screen keeps its controls inside the first child of a container, so they are
    // looked up there and not on the screen itself.
    if (m_screen != Id::Inventory) return {m_screen, control};
    return {*robot.control({m_screen, "group_skinable_container"}).Children().front(), control};
  }
  ListHand bag() { return {robot, on("list_item")}; }
  InventoryPanel& panel() { return dynamic_cast<InventoryPanel&>(robot.control({Id::InventoryNew, ""})); }

  // Opens the newer screen in either case and activates the older one on top of it when that is
  // wanted.
  void open(Id screen = Id::InventoryNew) {
    m_screen = screen;
    robot.open(Id::InventoryNew);
    if (screen != Id::InventoryNew) kv_UIMgr::INST->ckey_active(screen);  // no button leads there
    robot.until([&] { return robot.isOpen(screen); });
    robot.wait(500);
  }
  void tap(const std::string& control) { robot.tap(on(control)), robot.wait(300); }
  void tapText(const std::string& text) { robot.tap(text), robot.wait(400); }
  void answered() { robot.server.settle(), robot.wait(600); }

  // "103x1 1x99 ", with a star on each that is selected.
  std::string shown() {
    // Goes through the data and not the visible tiles, so the text also covers what is scrolled
    // away.
    const kv_ListControl& list = bag().control();
    std::string text;
    for (int i = 0; i < list.DataProvider().length(); ++i) {
      const auto& row = *list.DataProvider().getItemAt<ItemRow>(i);
      const bool isSelected = std::ranges::count(list.selectedIndices(), i) > 0;
      text += fmt::format("{}x{}{} ", row.uid, row.stack, isSelected ? "*" : "");
    }
    return text;
  }
  // Asks the client's own model, where an item that is gone counts as 0.
  int held(std::uint32_t uid) const {
    const kv_ItemBase* const item = kv_UserDB::ItemModel().GetItem(uid);
    return item ? item->stack() : 0;
  }
  int money() const { return kv_UserDB::UserStatusModel().Brem(); }

  TownRobot robot;
  Id m_screen = Id::InventoryNew;
};

TEST_F(Inventory, ListsWhatNobodyWearsUnderItsTabs) {
  open();
  EXPECT_EQ(shown(), "103x1 104x1 3x5 1x99 1x99 1x52 2x2 ");
  EXPECT_TRUE(robot.sees("7") && robot.sees("40"));
  robot.picture("bag");

  ListHand tabs(robot, {Id::InventoryNew, "list_category"});
  tabs.tap("Materials");
  robot.wait(300);
  EXPECT_EQ(shown(), "1x99 1x99 1x52 2x2 ");
  for (const char* const order : {"Lowest level", "Highest level", "As they came", "By grade"}) {
    robot.tapAt(middleOf(robot, on("btn_sort"))), robot.wait(100);  // each of many quick taps is a step
    EXPECT_EQ(robot.text(Id::InventoryNew, "btn_sort"), order);
  }
  robot.picture("materials");

  tabs.tap("All");
  robot.wait(300);
  // The first tap only selects the tile. The second, on the selected tile, opens its details.
  bag().tap(0);
  robot.wait(300);
  robot.picture("selected");
  EXPECT_FALSE(robot.sees("Brook sword"));
  bag().tap(0);
  robot.wait(300);
  robot.picture("details");
  EXPECT_TRUE(robot.sees("Brook sword"));
}

TEST_F(Inventory, SellsAFewOfAStackAndThenSeveralThings) {
  open();
  const int before = money();
  tap("btn_mode_sell");
  robot.picture("selling");
  // Row 5 is the tile with 52 fangs, so the count starts there and not at the 250 of the whole
  // stack.
  bag().tap(5);
  robot.wait(200);
  tap("btn_mode_sell_confirm");
  robot.until([&] { return robot.isOpen(Id::StoreSell_Confirm); });
  robot.wait(300);
  robot.tap(Id::StoreSell_Confirm, "btn_increase");
  robot.tap(Id::StoreSell_Confirm, "btn_decrease");
  robot.tap(Id::StoreSell_Confirm, "btn_decrease");
  EXPECT_EQ(robot.text(Id::StoreSell_Confirm, "label_count"), "51");
  // 51 fangs at 12 each make 612.
  EXPECT_EQ(robot.text(Id::StoreSell_Confirm, "label_cost"), "612");
  robot.picture("one");
  robot.tap(Id::StoreSell_Confirm, "btn_confirm");
  answered();
  EXPECT_EQ(held(FANGS), 199);
  EXPECT_EQ(money(), before + 612);
  EXPECT_EQ(shown(), "103x1 104x1 3x5 1x99 1x99 1x1 2x2 ");

  // In another order it is still selected.
  tap("btn_mode_sell");
  // Picks the sword, the hat and one tile of 99 fangs. Sorting moves them to other rows, and the
  // stars must move along.
  for (const int row : {0, 1, 4}) bag().tap(row);
  tap("btn_sort");
  EXPECT_EQ(shown(), "3x5 1x99* 1x99 1x1 2x2 104x1* 103x1* ");
  robot.picture("several");
  tap("btn_mode_sell_confirm");
  robot.picture("total");
  EXPECT_TRUE(robot.sees(fmt::format("{}", 360 + 100 + 99 * 12)));
  // The list may change under the question.
  panel().ChangeCategory(kv_EInvenTabCategory::FISH);
  tapText("Sell");
  answered();
  EXPECT_EQ(held(FANGS), 100);
  EXPECT_EQ(held(BROOK_SWORD) + held(STRAW_HAT), 0);
  EXPECT_EQ(money(), before + 612 + 360 + 100 + 99 * 12);
  EXPECT_EQ(status().m_nBrem, money());
}

TEST_F(Inventory, StaysWhereThePlayerHasScrolledToUnderOneTab) {
  // 3100 fangs fill 31 tiles and leave 31 for one more, which makes the list long enough to
  // scroll.
  kv_FirstWith(veteran().m_vecStack, &CItemSData::m_uid, FANGS)->m_nstack = 3100;
  open();
  const kv_ListControl& list = bag().control();
  bag().reach(34);
  const double place = list.verticalScrollPosition();
  EXPECT_GT(place, 0);
  // An item that arrives must not throw the player back to the top. Another tab, further down,
  // does start at the top.
  robot.server.push("veteran", CPacket_UPDATE_ITEM_S_NOTIFY{.m_ItemDataVec = {{itemNamed("rope"), 950, 1}}});
  answered();
  EXPECT_EQ(list.verticalScrollPosition(), place);
  tap("btn_mode_sell");
  EXPECT_EQ(list.verticalScrollPosition(), place);
  ListHand(robot, {Id::InventoryNew, "list_category"}).tap("Materials");
  robot.wait(300);
  EXPECT_EQ(list.verticalScrollPosition(), 0);
}

TEST_F(Inventory, SellsAlsoWhatIsScrolledOutOfSight) {
  kv_FirstWith(veteran().m_vecStack, &CItemSData::m_uid, FANGS)->m_nstack = 3100;  // 32 tiles
  open();
  tap("btn_mode_sell");
  // Behind the three other items, the tiles of fangs fill rows 3 to 34, so 34 is the last one with
  // 31 pieces and 35 is the stack of two at 25 each.
  for (const int row : {0, 34, 1, 35}) bag().tap(row);
  tap("btn_mode_sell_confirm");
  EXPECT_TRUE(robot.sees(fmt::format("{}", 360 + 31 * 12 + 100 + 2 * 25)));
  robot.picture("total");
  tapText("Sell");
  answered();
  EXPECT_EQ(shown().substr(0, 9), "3x5 1x99 ");
  EXPECT_EQ(held(FANGS), 3100 - 31);

  panel().InitStoreInfo(999);
  EXPECT_FALSE(robot.control(on("btn_mode_sell")).IsEnable()) << "nobody buys here";
}

TEST_F(Inventory, IsQuickToSellForAQuickHand) {
  open();
  // Both points are measured beforehand, so only 100 ms pass between the taps and the tile is hit
  // while the mode is just changing.
  const kv_Point sell = middleOf(robot, on("btn_mode_sell")), sword = middleOf(robot, bag().row(0));
  robot.tapAt(sell);
  robot.wait(100);
  robot.tapAt(sword);
  robot.wait(300);
  EXPECT_EQ(shown().substr(0, 7), "103x1* ");
}

TEST_F(Inventory, LeavesTheSellModeWithNothingChosenAndShowsARefusal) {
  open();
  // The first button enters the sell mode. The second stands in for the confirmation while nothing
  // is chosen, and it leaves the mode.
  for (const char* const button : {"btn_mode_sell", "btn_mode_sell_confirm_disable"}) {
    const kv_Point spot = middleOf(robot, on(button));
    robot.tapAt(spot), robot.tapAt(spot);  // the second does not undo the first
    robot.wait(400);
    EXPECT_FALSE(robot.sees(on(button)));
  }
  EXPECT_TRUE(robot.sees(Id::InventoryNew, "btn_mode_sell"));

  tap("btn_mode_sell");
  bag().tap(0);
  bag().tap(1);
  // Only the next request is refused. The sword, 103, therefore stays in the bag, while the hat,
  // 104, is sold all the same.
  robot.server.next<CPacket_RESELL_ITEM_REQ>().refuse<CPacket_RESELL_ITEM_RES>(-29989);
  tap("btn_mode_sell_confirm");
  tapText("Sell");
  answered();
  robot.picture("refused");
  tapText("OK");
  EXPECT_EQ(shown(), "103x1 3x5 1x99 1x99 1x52 2x2 ");
  EXPECT_TRUE(robot.sees(Id::InventoryNew, "btn_mode_sell"));
}

TEST_F(Inventory, GetsMoreRoomForCrystalsUpToTheLastLevel) {
  // The first extension costs 10 of the 25 and raises the limit from 40 to 50. The second attempt
  // must leave the limit at 50.
  status().m_nCash = 25;
  open();
  const auto ask = [&] { tapText("More room"); };
  ask();
  robot.picture("price");
  tapText("OK");
  answered();
  EXPECT_EQ(kv_UserDB::ItemModel().GetWarehouseMaxSlotSize(), 50);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Cash(), 15);
  EXPECT_TRUE(robot.sees("50"));

  ask();
  tapText("OK");
  robot.picture("charge");
  tapText("Cancel");
  EXPECT_EQ(status().m_sMaxItemSlotCount, 50);

  // The number of rows is also the last level, so a player who has reached it gets a message
  // instead of a price.
  const int levels = kv_DataFactory::CostGrowthPointInfo().Count();
  robot.server.push("veteran", CPacket_UPDATE_STATUS{.m_UserUID = veteran().uid(),
                                                     .m_usType = UpdateStatusType::MaxItemSlot,
                                                     .m_nParam1 = 140,
                                                     .m_nParam2 = levels});
  answered();
  ask();
  robot.picture("limit");
  EXPECT_TRUE(robot.sees("Your bag cannot grow any more."));
  tapText("OK");
}

TEST_F(Inventory, TheOlderOneAlsoListsTheTemporaryStorage) {
  open(Id::Inventory);
  // Goes straight into the client's model, and the cleaver must then be listed among the other
  // things.
  kv_UserDB::ItemModel().SetTempStorage({kv_Make<kv_ItemBase>(itemNamed("mill_cleaver"), 900u, 1)});
  robot.wait(100);
  EXPECT_EQ(shown(), "103x1 900x1 104x1 3x5 1x99 1x99 1x52 2x2 ");
  robot.picture("bag");
  for (int i = 0; i < 3; ++i) tap("btn_sort");
  EXPECT_EQ(shown(), "1x99 1x99 1x52 2x2 3x5 103x1 104x1 900x1 ");

  ListHand tabs(robot, {Id::Inventory, "list_tab"});
  tabs.tap(kv_EInvenTabCategory::LURE);
  robot.wait(300);
  EXPECT_EQ(shown(), "");
  tabs.tap(kv_EInvenTabCategory::MAT);
  robot.wait(300);

  const int before = money();
  tap("btn_mode_sell");
  bag().tap(2);
  // Reports a change of status in the middle of choosing, which must not cost the player the
  // selection.
  kv_UserDB::UserStatusModel().changed();
  robot.wait(100);
  tap("btn_mode_sell_confirm");
  // Here the count starts at 1, so two steps up and one down give 2 fangs for 24.
  robot.tap("+"), robot.tap("+"), robot.tap("−");
  EXPECT_TRUE(robot.sees("24"));
  robot.picture("sale");
  tapText("Sell");
  answered();
  EXPECT_EQ(held(FANGS), 248);
  EXPECT_EQ(money(), before + 24);

  tabs.tap(kv_EInvenTabCategory::ALL);
  robot.wait(300);
  tap("btn_mode_sell");
  for (int row = 6; row < 8; ++row) bag().tap(row);  // a fang and the cleaver, which is still in the storage
  tap("btn_mode_sell_confirm");
  // Drops the requests of the sale before, so that only the next one is looked at.
  robot.server.log();
  tapText("Sell");
  answered();
  const std::string log = robot.server.log();
  // The first and the last mention differ only if there are at least two requests. With none, both
  // are npos and the check fails.
  EXPECT_NE(log.find("RESELL_ITEM_REQ"), log.rfind("RESELL_ITEM_REQ")) << log;
}

}  // namespace
