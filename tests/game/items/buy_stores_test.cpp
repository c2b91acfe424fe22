/*
 * Buys in the stores of the town and the city, and checks what the player pays, what he is asked
 * and when the keeper speaks. A purchase runs from the list through the confirm page to the
 * server, and the helpers visit(), choose() and confirm() follow that path. choose() leaves the
 * confirm page open, so confirm() has to come after it. Money and goods are set on the server's
 * account, while the results are read from the client, from the account and from the items held.
 */
#include <fmt/format.h>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/store_tables.h"
#include "data/tables/world/building_tables.h"
#include "game/items/stores/store_buy_screen.h"
#include "game/menu/navi_handler.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/home_view.h"
#include "support/journeys/speech_reader.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

const kv_BuildingLevelInfoType* level(std::string_view name) {
  return kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value(name));
}

struct BuyStores : testing::Test {
  // Opens the screen if need be and gives the page itself, for checks that no tap can make.
  StoreBuy_UI& store(Id id = Id::StoreBuy) { return *kv_OpenScreen<StoreBuy_UI>(id); }
  ListHand goods(Id id = Id::StoreBuy) { return {robot, {id, "list_item"}}; }
  ListHand tabs() { return {robot, {Id::StoreBuy, "list_category"}}; }
  // The account on the server's side; the tests set it before they open a store.
  auto& status() { return robot.server.account("veteran").m_User.m_StatusInfo; }

  // Opens another store, wherever it stands.
  void visit(const char* building, Id id = Id::StoreBuy) {
    const auto* const where = level(building);
    // The store for fellow points is a screen of its own with its own way in.
    if (id == Id::StoreBuy) NaviHandler::INSTANCE().OnUI_StoreBuy(where);
    else NaviHandler::INSTANCE().OnUI_StoreFellowPoint(where);
    robot.until([&] { return robot.isOpen(id); });
    robot.wait(400);
  }
  void choose(const std::string& name, Id id = Id::StoreBuy) {
    // Buying takes a selected row, as the first tap on a row just selects it.
    goods(id).tapInSelected(name, "btn_buy");
    robot.until([&] { return robot.isOpen(Id::StoreBuy_Confirm); });
    robot.wait(300);
  }
  void confirm(int taps = 1) {
    // The place is taken before the first tap, because the button cannot be looked up reliably
    // once the page fades out. Further taps go to that bare point.
    const kv_Point button = middleOf(robot, {Id::StoreBuy_Confirm, "btn_confirm"});
    robot.tap(Id::StoreBuy_Confirm, "btn_confirm");
    while (--taps > 0) robot.tapAt(button);
    robot.wait(400);
    // The answer has to be in before the caller looks at money or goods; the second wait lets a
    // popup appear.
    robot.server.settle();
    robot.wait(400);
  }

  TownRobot robot;
};

TEST_F(BuyStores, IlseSellsForMoneyAndCrystals) {
  status().m_nBrem = 95, status().m_nCash = 8;
  robot.open(Id::StoreBuy);
  EXPECT_TRUE(isKeeperSpeaking());
  EXPECT_EQ(Store_UI::ShopCategory(), Store_UI::SHOP_BUY);
  robot.wait(500);
  robot.picture("store");
  EXPECT_EQ(tabs().texts(), (std::vector<std::string>{"All", "Materials", "Fishing"}));

  goods().tap("Rope", "btn_buy");
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(Id::StoreBuy_Confirm)) << "the first tap selects";
  // A change of status redraws the rows. If that replaced the pressed button, the release would
  // hit nothing and the purchase would be lost.
  robot.press(goods().row("Rope", "btn_buy"));
  kv_UserDB::UserStatusModel().changed();  // the money of the last sale comes while the finger is down
  robot.step();
  robot.release();
  robot.until([&] { return robot.isOpen(Id::StoreBuy_Confirm); });
  robot.wait(300);
  robot.picture("question");
  confirm(2);
  EXPECT_EQ(held("rope"), 1) << "the question takes taps while it fades out";
  // The rope costs 15, so 95 becomes 80. Two sales would have left 65.
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), 80);
  // The page takes taps again now that the answer has come.
  EXPECT_TRUE(store().inputchildren);
  robot.picture("bought");

  choose("Bog pearl");
  confirm();
  EXPECT_EQ(held("bog_pearl"), 3);
  // One purchase uses up the 8 crystals, which is why the next attempt leads to the offer to
  // charge.
  EXPECT_EQ(kv_UserDB::UserStatusModel().Cash(), 0);

  // Without crystals nothing is sent; without money the server refuses.
  choose("Bog pearl");
  confirm();
  robot.picture("charge");
  robot.tap("Cancel");
  robot.wait(300);
  tabs().tap("Fishing");
  robot.wait(300);
  robot.picture("lures");
  choose("Fat worm");
  confirm();
  robot.picture("too_little");
  robot.tap("OK");
  // The refused purchase adds no worms to those already held, and the pearls are still the three
  // from before.
  EXPECT_EQ(held("fat_worm"), 5);
  EXPECT_EQ(held("bog_pearl"), 3);
}

TEST_F(BuyStores, TheCityTradesForTokensFishAndFellowPoints) {
  Account& veteran = robot.server.account("veteran");
  veteran.m_vecStack.push_back({itemNamed("silver_dace"), 50, 3});
  veteran.m_vecStack.push_back({itemNamed("harbour_token"), 51, 9});
  status().m_nFellowPoint = 320;
  // Signs in after the account has been filled, so that the client starts with these goods and
  // points.
  robot.signIn("veteran");
  robot.goToRoot();

  visit("accessory_store_1");
  robot.picture("tokens");
  choose("Bog pearl");
  robot.picture("trade");
  confirm();
  // The trade takes the fish as its price, and a single pearl comes back.
  EXPECT_EQ(held("silver_dace"), 0);
  EXPECT_EQ(held("bog_pearl"), 1);

  visit("city_store_1", Id::StoreFellowPoint);
  EXPECT_EQ(robot.text(Id::StoreFellowPoint, "label_fellow_point"), "320");
  robot.picture("points");
  const auto fellows = veteran.m_vecFellow.size();
  choose("Tamsin", Id::StoreFellowPoint);
  robot.picture("fellow");
  confirm();
  EXPECT_EQ(robot.server.account("veteran").m_vecFellow.size(), fellows + 1);
  // Tamsin costs 300 of the 320 points.
  EXPECT_EQ(robot.text(Id::StoreFellowPoint, "label_fellow_point"), "20");

  // Sent without a purchase, to show that the label follows the points themselves and not just the
  // store's own sales.
  robot.server.push("veteran", CPacket_UPDATE_STATUS{.m_UserUID = veteran.uid(),
                                                     .m_usType = std::uint32_t(UpdateStatusType::FellowPoint),
                                                     .m_nParam1 = 21});
  robot.server.settle();
  robot.wait(100);
  EXPECT_EQ(robot.text(Id::StoreFellowPoint, "label_fellow_point"), "21") << "whatever has changed them";
}

TEST_F(BuyStores, TheChosenGoodsStayChosenWhateverElseChanges) {
  robot.open(Id::StoreBuy);
  robot.wait(300);
  goods().tap("Rope");
  robot.until(isKeeperSpeaking);
  // Choosing makes the keeper speak. He has to be silent again first, or the check below could not
  // tell a new speech from the old one.
  robot.until([] { return !isKeeperSpeaking(); });
  robot.server.push("veteran", CPacket_UPDATE_STATUS{.m_UserUID = robot.server.account("veteran").uid(),
                                                     .m_usType = std::uint32_t(UpdateStatusType::FellowPoint),
                                                     .m_nParam1 = 21});
  robot.server.settle();
  robot.wait(300);
  EXPECT_FALSE(isKeeperSpeaking()) << "nobody has chosen anew";
  // One tap is enough here because the rope is still selected. Had the update dropped the
  // selection, this tap would just select it again and no question would open.
  goods().tap("Rope", "btn_buy");
  robot.until([&] { return robot.isOpen(Id::StoreBuy_Confirm); });
  robot.tap(Id::StoreBuy_Confirm, "btn_close");
  robot.until([&] { return !robot.isOpen(Id::StoreBuy_Confirm); });

  robot.back();
  robot.until([&] { return !robot.isOpen(Id::StoreBuy); });
  robot.open(Id::StoreBuy);
  robot.wait(300);
  // The choice lasts as long as the store is open and does not carry over to the next visit.
  EXPECT_EQ(goods().control().selectedIndex(), -1);
}

TEST_F(BuyStores, WhatDoesNotSuitThePlayerIsAskedForOrRefused) {
  status().m_nBrem = 5000;
  robot.server.account("veteran").m_vecStack.push_back({itemNamed("harbour_token"), 51, 9});
  robot.signIn("veteran");
  robot.goToRoot();
  visit("accessory_store_1");
  choose("Flower crown");
  // Empties the log, so that the search for BUY_GOODS covers this attempt alone.
  robot.server.log();
  confirm();
  EXPECT_TRUE(robot.sees("This would never fit you."));
  // The client refuses this by itself and the server hears nothing of it.
  EXPECT_EQ(robot.server.log().find("BUY_GOODS"), std::string::npos);
  robot.picture("for_women");
  robot.tap("OK");
  robot.wait(300);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::StoreBuy); });

  visit("weapon_store_1");
  robot.picture("weapons");
  // Goods for another class can be bought, but the player is asked once more. Cancel buys nothing;
  // the second round says OK and gets the harp.
  choose("Sea harp");
  confirm();
  robot.picture("other_class");
  robot.tap("Cancel");
  robot.wait(300);
  EXPECT_EQ(held("sea_harp"), 0);
  choose("Sea harp");
  confirm();
  robot.tap("OK");
  robot.wait(300);
  robot.server.settle();
  EXPECT_EQ(held("sea_harp"), 1);
}

TEST_F(BuyStores, AStoreThatHasLostItsAnswerOpensAwake) {
  robot.open(Id::StoreBuy);
  const CPacket_BUY_GOODS_REQ rope{StoreCID::names().value("HTown_Generalstore"),
                                   StoreGoodsCID::names().value("ilse_rope")};
  robot.server.next<CPacket_BUY_GOODS_REQ>().ignore();
  // Goes out without the confirm page, yet the open store has to lock itself for any such request.
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_BUY_GOODS_REQ(rope));
  robot.server.settle();
  // While an answer is awaited the page takes no taps, so a lost answer would leave it locked
  // until it is opened anew.
  EXPECT_FALSE(store().inputchildren);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::StoreBuy); });
  robot.open(Id::StoreBuy);
  EXPECT_TRUE(store().inputchildren);

  // An answer that nobody has asked for does not count against the next request.
  robot.server.push("veteran", CPacket_BUY_GOODS_RES{});
  robot.server.settle();
  // If the stray answer above had been counted as one too many, this request would merely even it
  // out and the page would stay unlocked.
  store().OnSendBuy({});
  EXPECT_FALSE(store().inputchildren);
  store().OnRecvBuy({});
  EXPECT_TRUE(store().inputchildren);
}

TEST_F(BuyStores, TheKeeperGreetsOnceAndSaysFarewellInTheTown) {
  const std::string FAREWELL = "Thank you, and |come again!";
  robot.open(Id::StoreBuy);
  robot.wait(300);
  // Kept for later, as the speech bubbles are looked up by the keeper's ID.
  const std::uint32_t ilse = HomeView::npc("ilse")->ID();
  // With the category set to selling, closing the page means going over to the other store, so the
  // keeper must not say farewell yet.
  Store_UI::SetShopCategory(Store_UI::SHOP_SELL);
  store().close();
  robot.wait(500);
  EXPECT_NE(speechBubbles()[ilse], FAREWELL) << "another store follows";
  NaviHandler::INSTANCE().OnUI_StoreBuy();
  robot.wait(300);
  // He has greeted the player before the change of pages and does not do so again.
  EXPECT_FALSE(isKeeperSpeaking());
  EXPECT_EQ(Store_UI::StoreInfo()->m_cidBuilding_CID, level("general_store_1")->m_cidBuildingCID);

  robot.back();
  robot.until([&] { return !robot.isOpen(Id::StoreBuy); });
  // This time the store is left for the town, so the farewell is due.
  robot.until([&] { return speechBubbles()[ilse] == FAREWELL; });
  robot.picture("farewell");

  robot.end();
  // The store's entry belongs to the tables, which go when the game ends, so a pointer kept beyond
  // that would lead nowhere.
  EXPECT_FALSE(Store_UI::StoreInfo()) << "its table has gone";
}

TEST(CityStores, EachKeeperLeadsToHisStore) {
  CityRobot robot;
  robot.signIn("veteran");
  robot.goToCity();
  const std::tuple<const char*, Id, const char*> stores[] = {{"sigrid", Id::StoreBuy, "Harbour arms"},
                                                             {"piet", Id::StoreFellowPoint, "City store"},
                                                             {"coralie", Id::StoreBuy, "Pearl and button"}};
  for (const auto& [name, screen, title] : stores) {
    const int cid = NPCCID::names().value(name);
    // Looks the keeper up by his CID among the running entities. There must be just one, since the
    // first one found is the one that gets picked.
    const auto found = kv_EntityFactory::Running()->Find_All(
        [=](kv_CoreEntity& entity) { return entity.EType() == EntityType::NPC && entity.CID() == cid; });
    ASSERT_EQ(found.size(), 1u) << name;
    Step_CoreRunning& city = *Step_CoreRunning::running();
    // Picks the keeper directly, so the test does not depend on where he stands or whether the
    // camera shows him.
    city.ProcessPickingEntity(dynamic_cast<kv_FsmEntity&>(*found.front()), ESceneMouseState::FIRST_DOWN);
    robot.until([&] { return robot.isOpen(screen); });
    robot.wait(400);
    EXPECT_EQ(robot.text(screen, "label_title"), title);
    robot.back();
    robot.until([&] { return !robot.isOpen(screen); });
    // Gives the city time to settle before the next keeper is picked.
    robot.wait(1000);
  }
}

}  // namespace
