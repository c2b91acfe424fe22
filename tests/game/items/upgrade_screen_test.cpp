/*
 * Tests the upgrade screen, first as a whole journey from the choice of a sword to the new one,
 * then point by point on a smaller stage. The later tests alter rows of the recipe and item
 * tables, open the screen and read its labels, its button and its list. Some push packets while
 * the screen is open, since status and items may change after a choice or arrive after the answer.
 */
#include "game/items/crafting/upgrade_screen.h"

#include "data/enums/screen_ids.h"
#include "data/tables/items/craft_tables.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/stages/item_stage.h"
#include "ui/lists/list_control.h"

namespace {

using Id = UIFileCID;

const kv_CraftInfoType* recipe(std::string_view key) {
  return kv_DataFactory::CraftInfo().Get(CraftCID::names().value(key));
}

TEST(UpgradeJourney, TheYardMakesABetterSwordOfTheOneThatIsWorn) {
  TownRobot robot;
  Account& veteran = robot.server.account("veteran");
  veteran.m_vecStack.push_back({itemNamed("whetstone"), 901, 3});
  // More than three digits can show: the label stops at +999.
  veteran.m_vecStack.push_back({itemNamed("iron_scrap"), 902, 1500});
  robot.open(Id::ItemUpgrade);
  robot.wait(300);
  robot.picture("nothing_chosen");
  const auto isReady = [&] { return robot.control({Id::ItemUpgrade, "btn_ok"}).IsEnable(); };
  EXPECT_FALSE(isReady());
  ListHand items(robot, {Id::ItemUpgrade, "item_list"});
  items.tap("Notched sword", "item_button");
  robot.wait(300);
  robot.picture("chosen");
  EXPECT_TRUE(isReady());
  EXPECT_EQ(robot.text(Id::ItemUpgrade, "material_label_2a"), "+999/4");

  // Reading the log empties it, so what follows sees only the requests made from here on.
  robot.server.log();
  const auto begin = [&](const char* answer) {
    robot.tap(Id::ItemUpgrade, "btn_ok");
    robot.wait(400);
    robot.tap(answer);
    robot.wait(500);
  };
  begin("Cancel");
  robot.wait(1000);
  // After Cancel no request may go out, even a second later.
  EXPECT_EQ(robot.server.log().find("UPGRADE_ITEM"), std::string::npos);
  begin("OK");
  robot.picture("progress");
  robot.tapAt(middleOf(robot, {Id::ItemUpgrade, "btn_ok"}));  // which the progress takes
  robot.until([&] { return robot.sees("The upgrade has worked!"); });
  robot.wait(500);
  robot.picture("upgraded");
  const std::string log = robot.server.log();
  // The first and the last place are the same, so the extra tap during the progress has sent no
  // second request. The price paid shows that the one request went through.
  EXPECT_EQ(log.find("UPGRADE_ITEM_REQ"), log.rfind("UPGRADE_ITEM_REQ"));
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), 5000 - 600);
  EXPECT_EQ(held("brook_sword"), 1) << "the new one is in the player's hand";
  robot.tap("OK");
  robot.wait(400);
  // The old sword is gone and the new one has no upgrade, so the choice, the price and the list
  // are all cleared.
  EXPECT_FALSE(isReady());
  EXPECT_EQ(robot.text(Id::ItemUpgrade, "need_brem"), "");
  EXPECT_EQ(items.control().DataProvider().length(), 0);
  robot.picture("done");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::ItemUpgrade); });
}

struct UpgradeScreen : testing::Test {
  ItemStage robot;
  void open() {
    kv_UIMgr::INST->ckey_active(Id::ItemUpgrade);
    robot.wait(300);
  }
  std::string text(const std::string& id) { return robot.text(Id::ItemUpgrade, id); }
};

// The recipe holds an empty entry and the sword itself among its materials. Neither gets a label,
// so the three others move up and the fourth label stays empty.
TEST_F(UpgradeScreen, CountsAllThatTheRecipeTakes) {
  ChangedRow changed(recipe("upgrade_sword"));
  const auto take = [&](int grit, const char* own) {
    changed->m_vecCraft_Material = {{0, 0},
                                    {itemNamed("wolf_fang"), 12},
                                    {itemNamed("millstone_grit"), grit},
                                    {itemNamed(own), 1},
                                    {itemNamed("fat_worm"), 5}};
  };
  take(3, "notched_sword");
  changed->m_vecCraft_Reward = {{itemNamed("brook_sword"), 1, 100}, {}, {itemNamed("straw_hat"), 1, 0}};
  const kv_ItemBaseInfoType* const sword = itemRow("notched_sword");
  // Two units of grit are held and three are needed.
  EXPECT_FALSE(ItemUpgrade_UI::IsCanUpgradeItem(sword));
  open();
  ListHand(robot, {Id::ItemUpgrade, "item_list"}).tap(0, "item_button");
  robot.wait(300);
  EXPECT_EQ(text("material_label_1a") + ' ' + text("material_label_2a") + ' ' + text("material_label_3a") + '|' +
                text("material_label_4a"),
            "12/12 2/3 5/5|");
  robot.picture("lacking");
  take(2, "notched_sword");
  EXPECT_TRUE(ItemUpgrade_UI::IsCanUpgradeItem(sword));
  // One Brem more than the player has.
  changed->m_nCraft_Brem = 5001;
  EXPECT_FALSE(ItemUpgrade_UI::IsCanUpgradeItem(sword));
  // The recipe no longer takes the sword, so it does not count as upgradable at all, whatever the
  // player holds.
  take(2, "barn_beam");
  EXPECT_FALSE(ItemUpgrade_UI::IsUpgradeItem(sword));
}

TEST_F(UpgradeScreen, WhoeverHasNoMoneyLeftCannotGoOnAlsoWhenTheServerTellsItLast) {
  ChangedRow changed(recipe("upgrade_sword"));
  // The sword is the only material, so nothing but money can switch the button off.
  changed->m_vecCraft_Material = {{itemNamed("notched_sword"), 1}};
  open();
  ListHand(robot, {Id::ItemUpgrade, "item_list"}).tap(0, "item_button");
  robot.wait(300);
  EXPECT_TRUE(robot.control({Id::ItemUpgrade, "btn_ok"}).IsEnable());
  // Arrives after the choice, so the button has to follow the status without another tap on the
  // list.
  robot.push(CPacket_UPDATE_STATUS{.m_UserUID = robot.account().uid(),  // 0 are left
                                   .m_usType = std::uint32_t(UpdateStatusType::Brem)});
  robot.wait(100);
  EXPECT_FALSE(robot.control({Id::ItemUpgrade, "btn_ok"}).IsEnable());
}

// When the popup opens, uid 777 is still unknown. The name has to be filled in once the notice
// brings the item.
TEST_F(UpgradeScreen, TheResultNamesAnItemThatComesAfterTheAnswer) {
  open();
  robot.push(CPacket_UPGRADE_ITEM_RES{0, 777});
  robot.wait(300);
  robot.push(CPacket_UPDATE_ITEM_W_NOTIFY{0, {{itemNamed("brook_sword"), 777, 1, 100}}});
  robot.until([&] { return robot.sees("Brook sword"); });
}

TEST_F(UpgradeScreen, SortsByWhatIsChosenAndThenByAllElse) {
  ChangedRow ring(itemRow("copper_ring")), rod(itemRow("cane_rod"));
  ChangedRow changed(recipe("upgrade_sword"));
  // The ring and the rod borrow the sword's recipe, and that recipe must also take them as
  // material, or they would not be listed.
  ring->m_cidItem_UpgradeRecipe = rod->m_cidItem_UpgradeRecipe = itemRow("notched_sword")->m_cidItem_UpgradeRecipe;
  // Grade 5 puts the ring, 102, first by grade, and level 9 puts the rod, 201, first by level.
  ring->m_eItem_Grade = 5, rod->m_nRequire_BaseLevel = 9;
  changed->m_vecCraft_Material = {
      {itemNamed("notched_sword"), 1}, {itemNamed("copper_ring"), 1}, {itemNamed("cane_rod"), 1}};
  robot.push(CPacket_UPDATE_ITEM_W_NOTIFY{.m_ItemDataVec = {{itemNamed("cane_rod"), 201, 1}}});
  open();
  const kv_ListCollection& rows = ListHand(robot, {Id::ItemUpgrade, "item_list"}).control().DataProvider();
  std::string orders;
  // There are four orders; the fifth round shows that the button comes back to the first.
  for (int i = 0; i < 5; ++i) {
    orders += text("label_sort_0") + ':';
    for (int row = 0; row < rows.length(); ++row)
      orders += ' ' + std::to_string(rows.getItemAt<kv_TileItemUpgrade::Row>(row)->item->itemUID());
    orders += '\n';
    robot.tapAt(middleOf(robot, {Id::ItemUpgrade, "label_sort_0"}));  // each of many quick taps is a step
    robot.wait(100);
  }
  EXPECT_EQ(orders,
            "Grade: 102 101 201\n"
            "Weapon: 101 201 102\n"
            "Accessory: 102 201 101\n"
            "Level: 201 102 101\n"
            "Grade: 102 101 201\n");
}

TEST_F(UpgradeScreen, TellsWhenThePlayerCannotUseTheResult) {
  ChangedRow sword(itemRow("brook_sword"));
  open();
  const auto confirm = [&] {
    // Calls the screen as the button of the result popup does. The screen must be open, because
    // the pointer is used at once.
    kv_OpenScreen<UpgradeReceiver>(Id::ItemUpgrade)->OnItemUpgrade(BROOK_SWORD);
    robot.wait(400);
    return robot.sees("You cannot use it yet.");
  };
  EXPECT_FALSE(confirm());
  // Level 99 is beyond the player, so the same call now brings the message.
  sword->m_nRequire_BaseLevel = 99;
  EXPECT_TRUE(confirm());
}

}  // namespace
