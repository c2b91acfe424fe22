/*
 * Plays through the premium store as the account "veteran": wheels, coupons, points, packs, and
 * what becomes of refusals, delays and missing lists. The fixture works the screen through
 * TownRobot and reads money at both ends, from the server's account by status() and from the
 * client's model by balance(). Opening the store starts requests, so awaitOffers() has to pass
 * before anything is tapped. draw() leaves its screen open, and a test closes it before it goes on
 * in the store. Where a button cannot bring a case about, packets are pushed or the screen's
 * handlers are called directly.
 */
#include <thread>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/premium_store_tables.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/shop/billing_store_screen.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/messages/shop_messages.h"
#include "server/billing.h"
#include "support/changed_row.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

struct PremiumStore : testing::Test {
  // A reference into the server's own record. The client does not see a change made here once the
  // store is open, so such a test also pushes a CPacket_REFRESH_CASH_RES.
  auto& status() { return robot.server.account("veteran").m_User.m_StatusInfo; }
  // The category completes the control's name: "gacha" leads to "list_store_gacha".
  ListHand list(const std::string& category) { return {robot, {Id::BillingStore, "list_store_" + category}}; }
  static int balance() { return kv_UserDB::UserStatusModel().Cash(); }

  void open() {
    robot.open(Id::BillingStore);
    awaitOffers();
  }
  void awaitOffers() {
    // The indicator going away tells that the answers are in; the pause after it lets the lists
    // settle.
    robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); });
    robot.wait(400);
  }
  // The layer of a coupon's button for its smaller or larger pack.
  kv_CoreControl& pack(const char* coupon, std::size_t size) {
    // Index 0 is the smaller pack and 1 the larger.
    return *robot.control(list("coupon").row(coupon, "group_button")).Children()[size];
  }
  // Presses a button of a lottery, and "OK".
  void draw(const ListHand::Row& lottery, const char* button, const std::string& category = "gacha") {
    // Returns as soon as the draw's screen is open, while its cut-scene still plays, so the caller
    // has to skip it or wait for the prize.
    list(category).tap(lottery, button);
    robot.tap("OK");
    robot.until([&] { return robot.isOpen(Id::BillingGacha); });
  }

  TownRobot robot;
};

TEST_F(PremiumStore, AWheelIsSpunOnceAndTenTimes) {
  status().m_nCash = 1000;
  open();
  robot.picture("store");
  list("gacha").tap(0, "btn_detail");
  robot.until([&] { return robot.sees("What you can win here"); });
  robot.wait(400);
  robot.picture("chances");
  robot.tap("OK");
  robot.wait(400);

  draw(0, "gacha_btn_middle");
  robot.wait(1000);
  robot.picture("cut-scene");
  robot.until([&] { return robot.sees("Details"); });
  robot.wait(500);
  robot.picture("prize");
  robot.tap("OK");
  robot.until([&] { return !robot.isOpen(Id::BillingGacha); });
  awaitOffers();
  // One turn costs 40: 1000 - 40 = 960.
  EXPECT_EQ(balance(), 960);

  draw(0, "gacha_btn_bottom");
  robot.tap(Id::BillingGacha, "btn_skip");
  robot.until([&] { return robot.sees("You have won"); });
  robot.wait(500);
  robot.picture("ten prizes");
  // Closes the list of ten prizes as "OK" closed the single prize above.
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::BillingGacha); });
  awaitOffers();
  // Ten turns cost 360 and not 400: 960 - 360 = 600. The server's record must say the same as the
  // client.
  EXPECT_EQ(balance(), 600);
  EXPECT_EQ(status().m_nCash, 600);
  robot.picture("afterwards");
}

TEST_F(PremiumStore, AFullBagIsToldAfterTheDrawThatFillsTheGiftBox) {
  robot.server.account("veteran").m_vecStack = {{itemNamed("wolf_fang"), 70001, 99 * 30}};  // thirty places in one
  // 99 * 30 = 2970 pieces at 99 to a place take thirty places, just as many as the bag is given
  // here.
  status().m_sMaxItemSlotCount = 30;
  open();
  draw(0, "gacha_btn_middle");
  // The present arrives while the draw is still playing. The word about the full bag is awaited
  // only after the prize has been left, since it must not break into the draw.
  robot.server.push("veteran", CPacket_PRESENT_INFO_RES{.m_PresentDataVec = {{.m_PresentUID = 70002}}});
  robot.tap(Id::BillingGacha, "btn_skip");
  robot.until([&] { return robot.sees("Details"); });
  robot.wait(500);
  robot.back();
  robot.until([&] { return robot.sees("Your bag is full."); });
}

TEST_F(PremiumStore, AWheelThatHasTurnedEnoughRestsUntilTheMorning) {
  // Enough for two turns at 10 each; the 5 left over are too few for the third.
  status().m_nCash = 25;
  open();
  robot.tap(Id::BillingStore, "button_pageRight");
  robot.wait(100);
  // Any change of the status refreshes the store, and the list must stay on the page the player
  // has turned to.
  kv_UserDB::UserStatusModel().changed();  // by a point of energy, say
  robot.wait(500);
  const kv_ListControl& wheels = list("gacha").control();
  // One page to the right is one slot's width; a list that was built anew would stand at 0.
  EXPECT_EQ(wheels.horizontalScrollPosition(), wheels.GetSlotWidth());
  robot.picture("three turns");
  const auto spin = [&] {
    draw(1, "gacha_btn_limit");
    // The first step back ends the cut-scene and shows the prize, the second closes the screen.
    robot.back();
    robot.until([&] { return robot.sees("Details"); });
    robot.wait(400);
    robot.back();
    robot.until([&] { return !robot.isOpen(Id::BillingGacha); });
    awaitOffers();
  };
  spin(), spin();
  EXPECT_EQ(balance(), 5);
  // draw() would wait here for a screen that does not open, as "OK" leads to the question about
  // too few crystals.
  list("gacha").tap(1, "gacha_btn_limit");
  robot.tap("OK");
  robot.wait(500);
  robot.picture("too few crystals");
  robot.tap("Cancel");
  robot.wait(400);
  status().m_nCash = 100;
  auto& price = dynamic_cast<kv_TextLabel&>(robot.control(list("gacha").row(1, "gacha_label_bottom_cost_limit")));
  // The colour of a price that cannot be paid. It has to change when the new balance arrives,
  // without the store being opened again.
  const std::uint32_t tooHigh = price.DefaultFormat().color;
  robot.server.push("veteran", CPacket_REFRESH_CASH_RES{.m_nValue = 100});
  robot.until([&] { return price.DefaultFormat().color != tooHigh; });
  spin();
  // The third and last turn is gone, so the tile counts down to the next one instead.
  EXPECT_EQ(robot.text(list("gacha").row(1, "gacha_label_middle_limit_count")), "0/3");
  EXPECT_TRUE(robot.text(list("gacha").row(1, "gacha_label_bottom_hour")).starts_with("It turns again in "));
  robot.picture("used up");
}

TEST_F(PremiumStore, CouponsComeInPacksAndPointsHaveAWheelOfTheirOwn) {
  status().m_nCash = 300;
  status().m_nFellowPoint = 2100;
  open();
  robot.tapNavi(NaviNodeId::COUPON_STORE);
  robot.wait(500);
  robot.picture("coupons");
  list("coupon").tap("A rich day", "btn_detail");
  robot.until([&] { return robot.sees("Missions pay 50 % more coins."); });
  robot.tap("OK");
  robot.wait(400);
  // Read before the purchase, as the account's own entry grows with it.
  const int held = robot.server.account("veteran").m_vecCoupon[0].m_nstack;
  robot.tap({pack("A rich day", 1), "btn_buy"});
  robot.tap("OK");
  robot.until([&] { return robot.sees("The coupon is yours."); });
  robot.wait(400);
  robot.picture("coupon bought");
  robot.tap("OK");
  robot.wait(400);
  // The larger pack costs 250 crystals, 300 - 250 = 50, and adds ten coupons to those held.
  EXPECT_EQ(balance(), 50);
  EXPECT_EQ(robot.server.account("veteran").m_vecCoupon[0].m_nstack, held + 10);

  robot.tapNavi(NaviNodeId::FELLOW_POINT_LOTTERY);
  robot.wait(500);
  robot.picture("fellow points");
  // The same kind of tile in another list, so draw() is told the category.
  draw(0, "gacha_btn_bottom", "fellowpoint");
  robot.until([&] { return robot.sees("Details"); });
  robot.wait(3000);
  robot.picture("fellow");
  robot.tap("Details");
  robot.wait(500);
  robot.picture("details");
}

TEST_F(PremiumStore, TheFreeStoreTakesWhatElseThePlayerHas) {
  robot.signIn();
  // Enters by the navigation and not by open(), so the screen and its offers have to be awaited
  // here.
  NaviHandler::INSTANCE().OnUI_FreeStore();
  robot.until([&] { return robot.isOpen(Id::BillingStore); });
  awaitOffers();
  EXPECT_EQ(robot.text(Id::BillingStore, "label_title"), "Free wheels");
  robot.picture("friend points");
  list("gachaFree").reach(1, "btn_detail");
  robot.wait(300);
  robot.picture("tokens");
}

// What the player can pay decides at the moment of buying; a price is what the button has shown.
TEST_F(PremiumStore, WhoCanPayIsAskedAndPaysWhatTheButtonShows) {
  status().m_nCash = 100;
  open();
  const kv_CashItemInfoType& wheel = *kv_DataFactory::CashItem().Get(CashItemCID::names().value("wheel"));
  // The wheel is a row of the shared table and constant there; it is changed through this object.
  ChangedRow changed(&wheel);
  kv_CashItemGoodsDetailType& option = changed->m_vecGoodsList.back();
  // At a price of 0 the option can be bought whatever the player holds.
  kv_UserDB::GachaModel().SetDiscountCost(option, 0);
  EXPECT_TRUE(BillingStore_UI::IsCanBuyCashItem(&option));
  const auto& user = kv_UserDB::UserStatusModel();
  // Each kind of payment with what the client holds of it and the words that tell of its lack.
  const struct {
    CashItemCreditType type;
    int held;
    const char* shortage;
  } cases[] = {{CashItemCreditType::Cash, user.Cash(), "These are all your crystals. Get more?"},
               {CashItemCreditType::Brem, user.Brem(), "You have too few coins."},
               {CashItemCreditType::FriendPoint, user.FriendPoint(), "You have too few friend points."},
               {CashItemCreditType::FellowPoint, user.FellowPoint(), "You have too few fellow points."},
               {CashItemCreditType::Item, 0, "You have too little of Straw hat."}};
  // Tries both sides of the border: at a price equal to what is held the purchase is allowed, and
  // at one more it is refused with its message. Someone with 100 crystals can pay 100 and not 101.
  for (const auto& [type, held, shortage] : cases) {
    option.m_GoodsCost = {type, held, "straw_hat"};
    // The 0 in the table only fills the place; the number of hats in the bag is looked up here.
    if (type == CashItemCreditType::Item)
      option.m_GoodsCost.m_nCostValue = kv_UserDB::ItemModel().GetItemStackCount(itemNamed("straw_hat"));
    kv_UserDB::GachaModel().SetDiscountCost(option, option.m_GoodsCost.m_nCostValue);
    EXPECT_TRUE(BillingStore_UI::IsCanBuyCashItem(&option, true)) << shortage;
    kv_UserDB::GachaModel().SetDiscountCost(option, option.m_GoodsCost.m_nCostValue + 1);
    EXPECT_FALSE(BillingStore_UI::IsCanBuyCashItem(&option, true)) << shortage;
    robot.until([&] { return robot.sees(shortage); });
    robot.wait(300);
    // Closes the message, so that the next case cannot meet the popup of this one.
    robot.back();
    robot.wait(300);
  }
  // No option at all counts as one that cannot be bought.
  EXPECT_FALSE(BillingStore_UI::IsCanBuyCashItem(nullptr, true));

  // The steps of draw() are written out, because the price has to change between the tap and the
  // "OK".
  list("gacha").tap(0, "gacha_btn_middle");
  kv_UserDB::GachaModel().SetDiscountCost(wheel.m_vecGoodsList[0], 1);  // the tile was filled anew behind the question
  robot.tap("OK");
  robot.until([&] { return robot.isOpen(Id::BillingGacha); });
  // 100 - 40 = 60: the 40 on the button was paid, and not the 1 set behind the question.
  EXPECT_EQ(status().m_nCash, 60);
}

TEST_F(PremiumStore, ARefusalChargesNothingAndALateAnswerOpensNothing) {
  status().m_nCash = 100;
  open();
  // Reading the log empties it, so the searches below see only what was sent since the last
  // reading.
  robot.server.log();
  const auto buy = [&] {
    list("gacha").tap(0, "gacha_btn_middle");
    robot.tap("OK");
  };
  // After this refusal the store says that the price has changed and asks for the list of events
  // again, which the log shows.
  robot.server.next<CPacket_BUY_CASHITEM_REQ>().refuse<CPacket_BUY_CASHITEM_RES>(-32095);
  buy();
  robot.until([&] { return robot.sees("The price has just changed."); });
  awaitOffers();
  robot.tap("OK");
  robot.wait(400);
  EXPECT_NE(robot.server.log().find("CASHITEM_EVENT_LIST_REQ"), std::string::npos);

  robot.server.next<CPacket_BUY_CASHITEM_REQ>().refuse<CPacket_BUY_CASHITEM_RES>(-1243);
  buy();
  robot.wait(500);
  // The other refusal does not make the store ask for the list again, and neither of them has cost
  // anything.
  EXPECT_EQ(robot.server.log().find("CASHITEM_EVENT_LIST_REQ"), std::string::npos);
  EXPECT_EQ(balance(), 100);

  auto& store = *kv_OpenScreen<BillingStore_UI>(Id::BillingStore);
  // Puts two requests under way by hand. The screen must take no input until both are answered,
  // and a refusal counts as an answer too.
  store.OnSendCashitemEventList({}), store.OnSendBuyCashItem({});
  store.OnRecvCashitemEventList();
  EXPECT_FALSE(store.inputchildren);
  store.OnRecvBuyCashItem({.m_sErrorCode = -1243});
  EXPECT_TRUE(store.inputchildren) << "both answers are in";

  // The store is left before the answer comes. The 40 are still paid, 100 - 40 = 60, but no draw
  // may open over the screen the player has gone to.
  robot.server.next<CPacket_BUY_CASHITEM_REQ>().delay(3000);
  buy();
  robot.wait(500);
  robot.back();
  robot.until([] { return balance() == 60; });
  robot.wait(500);
  EXPECT_FALSE(robot.isOpen(Id::BillingGacha));
  EXPECT_FALSE(robot.isOpen(Id::BillingStore));
  open();
  draw(0, "gacha_btn_middle");
  // The next draw works as usual and takes another 40 from the 60.
  EXPECT_EQ(status().m_nCash, 20);
}

TEST_F(PremiumStore, ADrawPassesOverWhatNobodyKnows) {
  open();
  const auto win = [&](kv_List<CCashItemData> won) {
    // Pushes a result that nobody has asked for, so the test can choose the prizes freely.
    robot.server.push("veteran", CPacket_BUY_CASHITEM_RES{0, CashItemCID::names().value("wheel"), 1, std::move(won)});
    robot.server.settle();
    robot.wait(200);
  };
  // One has a known type with an id that no item has, the other a type that does not exist.
  const CCashItemData unknown{.m_stype = GachaGoodsType::Item_Material, .m_cid = 99999999, .m_nstack = 1},
      strange{.m_stype = 77, .m_cid = 1};
  // An empty list, an unknown prize, and two of them: with nothing left to show, the draw has to
  // close by itself and give the store back.
  for (const auto& won : {kv_List<CCashItemData>{}, {unknown}, {strange, unknown}}) {
    win(won);
    robot.until([&] { return !robot.isOpen(Id::BillingGacha); });
    awaitOffers();
  }
  // The whetstones stand between two unknown prizes and must be shown alone, with their number.
  win({unknown, {.m_stype = GachaGoodsType::Item_Material, .m_cid = itemNamed("whetstone"), .m_nstack = 5}, strange});
  robot.tapAt({500, 300});
  robot.until([&] { return robot.sees("× 5"); });
  robot.wait(400);
  robot.tap("Details");  // it has no uid
  robot.until([&] { return robot.sees("It waits in your mailbox, as you have no room for it."); });
  robot.wait(300);
  robot.tap(Target::inPopup("btn_1"));
  robot.wait(400);
  robot.tap("OK");
  // After the details and the single prize comes the summary, and its "OK" ends the draw.
  robot.until([&] { return robot.sees("You have won"); });
  robot.wait(400);
  robot.tap("OK");
  robot.until([&] { return !robot.isOpen(Id::BillingGacha); });
}

TEST_F(PremiumStore, PacksThatCannotBeListedAreNotForSale) {
  serveBilling(robot.rig().web(), *robot.server.operator->());
  open();
  const auto showPacks = [&] {
    robot.tapNavi(NaviNodeId::STONE_STORE);
    awaitOffers();
  };
  showPacks();
  EXPECT_TRUE(robot.sees("×92"));
  EXPECT_FALSE(robot.sees("There is nothing on offer."));
  // Leaves the page, so that coming back to it asks for the list again.
  robot.tapNavi(NaviNodeId::COUPON_STORE);
  robot.wait(500);
  robot.rig().web().next("/billing/product/get_list", [](WebServer::Reply& reply) { reply.status = 503; });
  showPacks();
  // The packs listed before must not stay on sale once the list has failed.
  EXPECT_FALSE(robot.sees("×92"));
  EXPECT_TRUE(robot.sees("There is nothing on offer."));
  robot.picture("no packs");
}

TEST_F(PremiumStore, PacksThatAreOnTheirWayAreNotMissing) {
  robot.signIn();
  serveBilling(robot.rig().web(), *robot.server.operator->());
  // The list takes two seconds, and the robot does not wait for it, so the screen can be looked at
  // in between.
  robot.rig().web().next("/billing/product/get_list",
                         [](WebServer::Reply&) { std::this_thread::sleep_for(std::chrono::seconds(2)); });
  robot.rig().waitsForNetwork = false;
  NaviHandler::INSTANCE().OnUI_DragonStoneStore();
  robot.until([&] { return robot.isOpen(Id::BillingStore); });
  robot.wait(1000);
  // After one second the answer is still on its way, which is not the same as an empty list.
  EXPECT_FALSE(robot.sees("There is nothing on offer."));
  robot.rig().waitsForNetwork = true;
  robot.until([&] { return robot.sees("×92"); });
}

TEST_F(PremiumStore, APurchaseKeepsItsIndicatorWhateverElseChanges) {
  open();
  // Stands for a purchase under way. A new balance refreshes the store, but it must not end an
  // indicator that belongs to something else.
  qd_LoadingBarHelper::StartSemiLoading();
  robot.server.push("veteran", CPacket_REFRESH_CASH_RES{.m_nValue = 77});
  robot.until([] { return balance() == 77; });
  robot.wait(1000);
  EXPECT_TRUE(qd_LoadingBarHelper::NowSemiLoading());
  // No answer will come to end it, so the test does so itself.
  qd_LoadingBarHelper::EndSemiLoading();
}

TEST_F(PremiumStore, AListThatNeverComesLetsThePlayerGoOn) {
  robot.signIn();
  robot.server.next<CPacket_CASHITEM_EVENT_LIST_REQ>().ignore();
  robot.open(Id::BillingStore);
  // The request is never answered, so the indicator has to give up by itself; the limit of 40
  // seconds leaves it the time.
  robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); }, 40000);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::BillingStore); });
}

TEST_F(PremiumStore, OpensWithoutItsBannersToo) {
  // Both pictures are answered with 404, and the wheel must still be there to be tapped and
  // turned.
  for (const char* const banner : {"wheel", "wheel_of_mornings"})
    robot.rig().web().next(fmt::format("/banners/{}.png", banner), [](WebServer::Reply& reply) { reply.status = 404; });
  open();
  draw(0, "gacha_btn_middle");
}

TEST(PremiumStoreInAWideWindow, ADrawShowsNothingBesideItsPicture) {
  // Needs a window of its own size and so a robot of its own, not the fixture's.
  TownRobot robot({.width = 1400, .isSeen = true});
  robot.open(UIFileCID::BillingStore);
  robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); });
  robot.server.push(
      "veteran",
      CPacket_BUY_CASHITEM_RES{
          0, CashItemCID::names().value("wheel"), 1, {{.m_stype = GachaGoodsType::Coupon, .m_cid = 1, .m_nstack = 1}}});
  robot.until([&] { return robot.isOpen(UIFileCID::BillingGacha); });
  robot.wait(1200);
  const auto picture = robot.picture("wide");
  // The columns at both edges must be plain opaque black, while the one at 140 already belongs to
  // the picture.
  for (const int x : {5, 120, 1290, 1395}) EXPECT_EQ(picture->pixel(x, 20), 0xFF000000) << x;
  EXPECT_NE(picture->pixel(140, 20), 0xFF000000);
}

}  // namespace
