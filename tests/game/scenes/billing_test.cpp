/*
 * Takes purchases from a scripted phone through the billing pages of a web server to the account,
 * and checks that each paid one is credited once, however it is interrupted. buy() pays and waits
 * for the outcome, recover() looks for purchases that the phone still owns and finishes them. The
 * phone's log shows the order of its calls, while the account and the client's status show the
 * cash. A purchase stays owned until it is consumed, and that is what lets a later recovery find
 * it.
 */
#include "server/billing.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/scenes/phone/ane_helper.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/shop/cash_shop_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/online_robot.h"
#include "support/scripted_phone.h"

namespace {

using Reply = WebServer::Reply;

constexpr const char *CHECK = "/billing/user/check_billing_session_key", *REGISTRATION = "/billing/google/billing";

// The phone is declared before the robot, so it is there when the client starts and goes after it.
// cashBefore comes last because it reads the status of the client that the robot has set up.
struct Billing : testing::Test {
  Billing() {
    serveBilling(robot.rig().web(), *robot.server.operator->());
    // Server and client need the same key for a purchase to be accepted. Its ampersand would split
    // the field if a request did not escape it.
    robot.account().m_vecBillingKey.push_back({"key&1"});
    qd_CashShopHelper::setBillingSessionKey("key&1");
    // Just p_dc24 is on the list with a number and a price. The other products can be bought and
    // credited, but their purchases are not tracked.
    qd_CashShopHelper::VudezeDurozudPurchaseBuyList() = {
        {.product_No = "7", .market_product_No = "p_dc24", .product_AMT = "1200"}};
    phone.takeLog();
  }

  // As the shop does.
  void buy(const std::string& product) {
    EXPECT_TRUE(ANEHelper::IAB_PurchaseItem(product));
    qd_LoadingBarHelper::StartSemiLoading();
    robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); });
    robot.wait(300);
  }
  void recover() {
    ANEHelper::StoreInventoryCheck();
    robot.wait(300);
    robot.server.settle();
  }
  // Tapping OK removes the message, so a second call with the same text tells whether it was shown
  // again.
  bool dismisses(std::uint32_t textId) {
    if (!robot.sees(kv_TextL10N::INST().Get(textId))) return false;
    robot.tap("OK");
    robot.wait(300);
    return true;
  }
  bool toldError() { return dismisses(kv_ConstTIDs::BILLINGSTORE_PURCHASE_ERROR); }
  bool toldDone() { return dismisses(7120742); }
  // Measured on the server but against the cash that the client showed at the start, so both must
  // agree when a test begins.
  int credited() { return robot.account().m_User.m_StatusInfo.m_nCash - cashBefore; }
  static int shownCash() { return kv_UserDB::UserStatusModel().Cash(); }

  ScriptedPhone phone;
  OnlineRobot robot{{.width = 568, .height = 320, .phone = true}};
  const int cashBefore = shownCash();
};

TEST_F(Billing, APurchaseIsCreditedThenConsumedThenTracked) {
  buy("p_dc24");
  robot.server.settle();
  EXPECT_TRUE(toldDone());
  EXPECT_EQ(shownCash(), cashBefore + 24);
  // The purchase is consumed before it is tracked, and consumed only after the registration, so
  // that a failure in between leaves it with the phone.
  EXPECT_EQ(phone.takeLog(),
            "purchase(p_dc24, key&1) consume(p_dc24) loadInventory() parameter(_sku, p_dc24) parameter(_price, 1200) "
            "lifetimeValue(5367) trackPurchase(BuyCash, VudezeDurozud, , order1, , p_dc24, 1200, 1, JPY) ");
  const WebServer::Request registration = robot.rig().web().requests().back();
  // A bare plus in a form field stands for a space, so this signature arrives whole only if it was
  // escaped.
  EXPECT_EQ(WebServer::field(registration, "signature"), "signed+order1");
  EXPECT_EQ(WebServer::field(registration, "product_id"), "7");
}

// The spoiled answer of a registration hides that it was credited.
TEST_F(Billing, APaidPurchaseThatBreaksOffIsCreditedAndConsumedOnceAtTheNextRecovery) {
  // The same code is treated differently by the two paths: "002" shows an error at the check but
  // not at the registration, and "500" the other way round. Unreadable answers and a status of 503
  // show none.
  const struct {
    const char* path;
    Reply answer;
    bool showsError;
  } cases[] = {
      {CHECK, {.body = R"({"code": "002"})"}, true},
      {CHECK, {.body = R"({"code": "500"})"}, false},
      {CHECK, {.body = "<html>"}, false},
      {CHECK, {.status = 503}, false},
      {REGISTRATION, {.body = R"({"code": "002"})"}, false},
      {REGISTRATION, {.body = R"({"code": "500"})"}, true},
      {REGISTRATION, {.body = "[0]"}, false},
      {REGISTRATION, {.status = 503}, false},
  };
  int paid = 0;
  for (const auto& [path, answer, showsError] : cases) {
    SCOPED_TRACE(path + answer.body);
    robot.rig().web().next(path, [spoiled = answer](Reply& reply) { reply = spoiled; });
    buy("p_dc5"), paid += 5;
    EXPECT_EQ(toldError(), showsError);
    // No consume follows a broken purchase, so the phone still owns it for the recovery below.
    EXPECT_EQ(phone.takeLog(), "purchase(p_dc5, key&1) ");

    // The first recovery loads the inventory, consumes the purchase and loads it again; the second
    // finds nothing and only loads, which makes three loads and one consume. The cash grows by 5
    // for each case, even where the broken attempt had already credited it.
    recover(), recover();
    EXPECT_TRUE(toldDone());
    EXPECT_EQ(phone.takeLog(), "loadInventory() consume(p_dc5) loadInventory() loadInventory() ");  // not in the list
    EXPECT_EQ(credited(), paid);
    EXPECT_EQ(shownCash(), cashBefore + paid);
  }
}

TEST_F(Billing, APurchaseOutlivesClientAndServer) {
  // The registration breaks off, so after both restarts the phone's own inventory is what brings
  // the purchase back.
  robot.rig().web().next(REGISTRATION, [](Reply& reply) { reply.status = 503; });
  buy("p_dc24");
  robot.restart();
  robot.server.restart();
  ASSERT_TRUE(logIn(robot.server, "ann"));
  recover();
  EXPECT_TRUE(toldDone());
  EXPECT_TRUE(phone.owned.empty());
  EXPECT_EQ(credited(), 24);
}

TEST_F(Billing, TwoOwnedPurchasesAreEachFinishedOnceThoughOneIsSlower) {
  for (const char* product : {"p_dc1", "p_dc5"}) {
    // A failed check leaves each product unfinished, so the recovery finds two at once.
    robot.rig().web().next(CHECK, [](Reply& reply) { reply.status = 503; });
    buy(product);
  }
  robot.rig().web().takePaths("");
  // The first registration takes 300 ms longer, which gives the other purchase the chance to
  // overtake it. Four requests in all, a check and a registration for each, show that neither was
  // sent twice.
  robot.rig().web().next(REGISTRATION, [](Reply&) { std::this_thread::sleep_for(std::chrono::milliseconds(300)); });
  recover();
  EXPECT_FALSE(toldError());
  EXPECT_TRUE(toldDone());
  EXPECT_EQ(robot.rig().web().takePaths("/billing/").size(), 4u);
  EXPECT_EQ(shownCash(), cashBefore + 6);
}

TEST_F(Billing, AConsumeThatFailsIsToldAndTriedAgain) {
  phone.failing = {"consume"};
  // The first consume fails and shows up in the log; the poll then lifts the failure, so the next
  // attempt succeeds. Reading the log empties it, so this test can't compare it afterwards.
  robot.rig().polls.push_back([this] {
    if (phone.takeLog().find("consume") != std::string::npos) phone.failing.clear();
  });
  buy("p_dc5");
  robot.server.settle();
  EXPECT_TRUE(robot.sees(kv_TextL10N::INST().Get(kv_ConstTIDs::BILLINGSTORE_PURCHASE_ERROR)));
  EXPECT_TRUE(phone.owned.empty());
  EXPECT_EQ(shownCash(), cashBefore + 5);
}

TEST_F(Billing, NothingIsCreditedForACancelledPaymentOrAnUnknownKey) {
  phone.failing = {"purchase"};
  buy("p_dc5");
  EXPECT_TRUE(toldError());
  phone.failing.clear();
  // This time the payment goes through but the server does not know the key. Nothing is credited,
  // and the phone keeps the one purchase that was paid; the cancelled one never became owned.
  qd_CashShopHelper::setBillingSessionKey("another");
  buy("p_dc5");
  EXPECT_TRUE(toldError());
  EXPECT_EQ(credited(), 0);
  EXPECT_EQ(phone.owned.size(), 1u);
}

}  // namespace
