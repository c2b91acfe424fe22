/*
 * Sells things from the veteran's warehouse through the sell screen and its confirmation. The
 * tests pick rows, press the sell button, confirm, and then compare the length of the list with
 * what the server has accepted. Answers are scripted one for each picked thing, because a batch is
 * sent as separate requests and may succeed in part.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/building_tables.h"
#include "game/menu/navi_handler.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"
#include "ui/lists/list_control.h"

namespace {

using Id = UIFileCID;

struct SellStore : testing::Test {
  SellStore() {
    robot.signIn("veteran");
    const auto store = BuildingLevelCID::names().value("general_store_1");
    NaviHandler::INSTANCE().OnUI_StoreSell(kv_DataFactory::BuildingLevelInfoData().Get(store));
    robot.until([&] { return robot.isOpen(Id::StoreSell); });
    robot.wait(400);
  }
  void press(const char* id) { robot.tap(Id::StoreSell, id), robot.wait(200); }
  void pick(int row) { items.tap(row), robot.wait(200); }
  bool canSell() { return robot.control({Id::StoreSell, "btn_sell_confirm"}).IsEnable(); }
  std::size_t picked() { return items.control().selectedIndices().size(); }

  // Must be declared before the list hand, which is built from it.
  TownRobot robot;
  ListHand items{robot, {Id::StoreSell, "list_item"}};
};

TEST_F(SellStore, WhatIsPickedIsSoldAndLeavesTheList) {
  robot.picture("store");
  EXPECT_FALSE(canSell());
  const int rows = items.control().DataProvider().length(), before = kv_UserDB::UserStatusModel().Brem();
  pick(0), pick(1);
  robot.picture("picked");
  // Sorting moves the rows but has to keep both of them picked, and each tap has to reach a new
  // order although only 100 ms lie between them.
  for (int step = 0; step < 3; ++step) {
    const std::string order = robot.text(Id::StoreSell, "btn_sort");
    robot.tapAt(middleOf(robot, {Id::StoreSell, "btn_sort"})), robot.wait(100);  // each of many quick taps is a step
    EXPECT_NE(robot.text(Id::StoreSell, "btn_sort"), order);
    EXPECT_EQ(picked(), 2u);
  }
  press("btn_sell_confirm");
  robot.wait(300);
  robot.picture("question");
  // The button is off while the question is open, so the same things cannot be offered twice.
  EXPECT_FALSE(canSell());
  robot.tap(Id::StoreSell_Confirm, "btn_confirm");
  robot.until([&] { return items.control().DataProvider().length() == rows - 2; });
  EXPECT_GT(kv_UserDB::UserStatusModel().Brem(), before);
  robot.picture("sold");
}

// The expected length is carried through the batches and drops by one for each accepted request.
// From 6 rows it would go to 5, then 4, and stay at 4 when both are refused.
TEST_F(SellStore, WhatIsRefusedOfABatchStaysForSale) {
  int rows = items.control().DataProvider().length();
  for (const auto& batch : {std::array{true, false}, {false, true}, {true, true}}) {
    pick(0), pick(1);
    press("btn_sell_confirm");
    for (const bool isRefused : batch) {
      // Queued in the order of sending. An accepted request needs an entry too, hence the delay of
      // 0; otherwise a refusal meant for the second request would hit the first.
      auto& request = robot.server.next<CPacket_RESELL_ITEM_REQ>();
      if (isRefused) request.refuse<CPacket_RESELL_ITEM_RES>(-29989);
      else request.delay(0), --rows;
    }
    robot.tap(Id::StoreSell_Confirm, "btn_confirm");
    robot.until([&] { return robot.sees("You do not have this item any more."); });
    robot.server.settle();
    robot.tap("OK");
    robot.wait(300);
    EXPECT_EQ(items.control().DataProvider().length(), rows) << batch[0] << batch[1];
  }
  // A refused batch must not leave the store locked.
  pick(0);
  EXPECT_TRUE(canSell());
  // Another category drops the choice, so there is nothing to sell.
  ListHand(robot, {Id::StoreSell, "list_category"}).tap(1);
  robot.wait(200);
  EXPECT_FALSE(canSell());
}

TEST_F(SellStore, WhatLeavesAfterTheAnswerLeavesTheList) {
  const int rows = items.control().DataProvider().length();
  pick(0);
  press("btn_sell_confirm");
  robot.server.next<CPacket_RESELL_ITEM_REQ>().refuse<CPacket_RESELL_ITEM_RES>(0);  // sold, and the notice follows
  robot.tap(Id::StoreSell_Confirm, "btn_confirm");
  robot.wait(300);
  // The answer alone removes nothing, so the thing is still in the warehouse and can be named in
  // the notice. Its stack of 0 there is what takes it away.
  const kv_ItemBase& sold = *kv_UserDB::ItemModel().GetWarehouse().front();
  const CItemSData gone{ItemCID(sold.itemCID()), sold.itemUID(), 0};
  robot.server.push("veteran", CPacket_UPDATE_ITEM_S_NOTIFY{.m_ItemDataVec = {gone}});
  robot.server.settle();
  robot.wait(100);
  EXPECT_EQ(items.control().DataProvider().length(), rows - 1);
}

}  // namespace
