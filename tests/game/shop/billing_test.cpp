/*
 * Runs crystal purchases from the client through a scripted phone store to a billing web server,
 * and checks that a payment is credited once and its item consumed once. A purchase needs a
 * product list, a key check and a registration from the web server before the item is consumed. If
 * one of them fails, the phone goes on owning the item, and recover() has the client finish it
 * from the store's inventory. The tests hold three records against each other: the calls the phone
 * logged, the cash in the server's account and the cash the client shows.
 */
#include "server/billing.h"

#include <regex>

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/login/login_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/shop/ane_billing.h"
#include "game/shop/cash_shop_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/online_robot.h"
#include "support/scripted_phone.h"

namespace {

using Reply = WebServer::Reply;
using Store = platform::StoreBilling;

constexpr const char *CHECK = "/billing/user/check_billing_session_key", *REGISTRATION = "/billing/google/billing",
                     *LIST = "/billing/product/get_list";

struct Billing : testing::Test {
  Billing() {
    serveBilling(robot.rig().web(), *robot.server.operator->());
    signIn();
    // The account and the client must hold the same key, or the purchase is refused as in the test
    // of the unknown key. The ampersand would split a form field in two if it were sent unescaped.
    robot.account().m_vecBillingKey.push_back({"key&1"});
    qd_CashShopHelper::setBillingSessionKey("key&1");
    // Throws away the calls logged during the start, so that a test reads only its own.
    phone.takeLog();
  }
  void signIn() { qd_LoginHelper::setGameSessionKey(robot.server->openSession("ann")); }

  // As the shop does.
  void buy(const std::string& product) {
    EXPECT_TRUE(ANEHelper::IAB_PurchaseItem(product));
    // Loading is begun here and ended by the client when the purchase is over, whether it went
    // well or not. A path through the purchase that left it on would keep the wait below from
    // ending.
    qd_LoadingBarHelper::StartSemiLoading();
    robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); });
    robot.wait(300);
  }
  // Paid for, and not credited.
  void leaveUnfinished(const std::string& product) {
    // Spoils the answer to one registration. The client then does not consume the item, and the
    // phone still owns it.
    robot.rig().web().next(REGISTRATION, [](Reply& reply) { reply.status = 503; });
    buy(product);
  }
  void recover() {
    ANEHelper::StoreInventoryCheck();
    robot.wait(300);
    robot.server.settle();
  }
  // Looks once, without waiting, and closes the popup it finds, so that one message is not counted
  // twice.
  bool dismisses(std::uint32_t textId) {
    if (!robot.sees(kv_TextL10N::INST().Get(textId))) return false;
    robot.tap("OK");
    robot.wait(300);
    return true;
  }
  bool toldError() { return dismisses(kv_ConstTIDs::BILLINGSTORE_PURCHASE_ERROR); }
  bool toldDone() { return dismisses(7120742); }
  // Holds the server's cash against what the client showed at the start, so the two have to agree
  // at that moment.
  int credited() { return robot.account().m_User.m_StatusInfo.m_nCash - cashBefore; }
  static int shownCash() { return kv_UserDB::UserStatusModel().Cash(); }
  std::string storeCalls() {  // without the tracking
    // Taking the log empties it, so each call returns what happened since the last one. The
    // pattern also eats the space after a call: "consume(a) lifetimeValue(5) " becomes "consume(a)
    // ".
    return std::regex_replace(phone.takeLog(), std::regex(R"((parameter|lifetimeValue|trackPurchase)\([^)]*\) )"), "");
  }

  // The order of these members matters. The phone exists before the robot's client starts and
  // outlasts it, and cashBefore reads the client's data, which needs the robot.
  ScriptedPhone phone;
  OnlineRobot robot{{.width = 568, .height = 320, .phone = true}};
  const int cashBefore = shownCash();
};

TEST_F(Billing, APurchaseIsCreditedThenConsumedThenTracked) {
  buy("crystals_dc24");
  robot.server.settle();
  EXPECT_TRUE(toldDone());
  EXPECT_EQ(shownCash(), cashBefore + 24);
  EXPECT_EQ(phone.takeLog(),
            "purchase(crystals_dc24, key&1) consume(crystals_dc24) loadInventory() parameter(_sku, crystals_dc24) "
            "parameter(_price, 480) lifetimeValue(5367) "
            "trackPurchase(BuyCash, VudezeDurozud, , order1, , crystals_dc24, 480, 1, JPY) ");
}

// The spoiled answer of a registration hides that it was credited.
TEST_F(Billing, APaidPurchaseThatBreaksOffIsCreditedAndConsumedOnceAtTheNextRecovery) {
  // Each case spoils one answer on the way of a purchase, and showsError says whether the player
  // is told at once. The same code differs by path: 002 is told after the key check but not after
  // the registration, and 500 the other way round.
  const struct {
    const char* path;
    Reply answer;
    bool showsError;
  } cases[] = {
      {LIST, {.status = 503}, false},  // it would be registered without its number
      {CHECK, {.body = R"({"code": "002"})"}, true},
      {CHECK, {.body = R"({"code": "500"})"}, false},
      {CHECK, {.body = "<html>"}, false},
      {CHECK, {.status = 503}, false},
      {REGISTRATION, {.body = R"({"code": "002"})"}, false},
      {REGISTRATION, {.body = R"({"code": "500"})"}, true},
      {REGISTRATION, {.body = "[0]"}, false},
      {REGISTRATION, {.status = 503}, false},
  };
  // Grows by 5 with each case, as all of them share one account: after the ninth, both the server
  // and the client must have 45 more than at the start.
  int paid = 0;
  for (const auto& [path, answer, showsError] : cases) {
    SCOPED_TRACE(path + answer.body);
    robot.rig().web().next(path, [spoiled = answer](Reply& reply) { reply = spoiled; });
    buy("crystals_dc5"), paid += 5;
    EXPECT_EQ(toldError(), showsError);
    // No consume may follow while the registration is unconfirmed, for the owned item is what the
    // recovery starts from.
    EXPECT_EQ(storeCalls(), "purchase(crystals_dc5, key&1) ");

    // The first recovery loads the inventory, consumes the item and loads again; the second loads
    // and finds nothing to do. That makes three loads around a single consume.
    recover(), recover();
    EXPECT_TRUE(toldDone());
    EXPECT_EQ(storeCalls(), "loadInventory() consume(crystals_dc5) loadInventory() loadInventory() ");
    EXPECT_EQ(credited(), paid);
    EXPECT_EQ(shownCash(), cashBefore + paid);
  }
}

TEST_F(Billing, APurchaseOutlivesClientAndServer) {
  leaveUnfinished("crystals_dc24");
  // Only the phone runs on through both restarts, and it still owns the item. The player then logs
  // in anew and gets a new session key before the recovery.
  robot.restart();
  robot.server.restart();
  ASSERT_TRUE(logIn(robot.server, "ann"));
  signIn();
  recover();
  EXPECT_TRUE(toldDone());
  EXPECT_TRUE(phone.owned.empty());
  EXPECT_EQ(credited(), 24);
}

TEST_F(Billing, TwoOwnedPurchasesAreEachFinishedOnceThoughOneIsSlower) {
  leaveUnfinished("crystals_dc24");
  leaveUnfinished("crystals_dc5");
  // Forgets the requests made so far, so that the count below covers the recovery alone.
  robot.rig().web().takePaths("");
  // Holds up one of the two registrations, so that the other purchase can overtake it.
  robot.rig().web().next(REGISTRATION, [](Reply&) { std::this_thread::sleep_for(std::chrono::milliseconds(300)); });
  recover();
  EXPECT_FALSE(toldError());
  EXPECT_TRUE(toldDone());
  // Two requests for each of the two purchases; one sent again would raise the count. The cash
  // grows by 24 + 5 = 29.
  EXPECT_EQ(robot.rig().web().takePaths("/billing/").size(), 4u);
  EXPECT_EQ(shownCash(), cashBefore + 29);
}

// A consume names only the product.
TEST_F(Billing, AnOldListOfPurchasesDoesNotConsumeTheNextOneOfTheSameProduct) {
  buy("crystals_dc5");
  EXPECT_TRUE(toldDone());
  // This stale list names the first order, which is already finished, while the phone owns a
  // second purchase of the same product. Consuming on the strength of the list would use up the
  // second one before it was credited.
  const platform::Purchase first{.productId = "crystals_dc5", .developerPayload = "key&1", .orderId = "order1"};
  leaveUnfinished("crystals_dc5");
  platform::phone().billing->dispatch(Store::INVENTORY_LOADED, {first});
  robot.wait(300);
  EXPECT_EQ(phone.owned.size(), 1u);
  recover();
  EXPECT_TRUE(phone.owned.empty());
  EXPECT_EQ(credited(), 10);
}

TEST_F(Billing, AFailedConsumeIsToldOnceAndTriedAtTheNextEntry) {
  phone.failing = {"consume"};
  buy("crystals_dc5");
  EXPECT_TRUE(toldError());
  // The failed consume is not followed by another load of the inventory. The purchase was credited
  // by then, so the later retry must consume without crediting: 5 in all, not 10.
  EXPECT_EQ(storeCalls(), "purchase(crystals_dc5, key&1) consume(crystals_dc5) ");
  phone.failing.clear();
  recover();
  EXPECT_TRUE(toldDone());
  EXPECT_TRUE(phone.owned.empty());
  EXPECT_EQ(shownCash(), cashBefore + 5);
}

TEST_F(Billing, NothingIsCreditedForACancelledPaymentOrAnUnknownKey) {
  phone.failing = {"purchase"};
  buy("crystals_dc5");
  EXPECT_TRUE(toldError());
  phone.failing.clear();
  // Here the payment itself succeeds and the server refuses the key, so the phone is left owning
  // one item that brought no credit. The cancelled payment before it left nothing owned.
  qd_CashShopHelper::setBillingSessionKey("another");
  buy("crystals_dc5");
  EXPECT_TRUE(toldError());
  EXPECT_EQ(credited(), 0);
  EXPECT_EQ(phone.owned.size(), 1u);
}

}  // namespace
