/*
 * Walks a buyer through the questions that stand between tapping a pack and paying for it: age,
 * price limit, points, guest account and full purse. PackBuyer answers each popup by the label of
 * its button, so a test must give its answers in the order in which the questions come. The
 * outcome is read from the payments and from the requests that reached the web server. The last
 * test taps a tile in a list instead of calling PackPurchase itself.
 */
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/login/nuv_helper.h"
#include "game/shop/customer.h"
#include "game/shop/pack_tile.h"
#include "platform/network.h"
#include "protocol/messages/shop_messages.h"
#include "support/changed_row.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

using Reply = WebServer::Reply;

constexpr const char *CHECK = "/billing/user/is_adult", *AGE = "/billing/user/check_age_billing";

struct PackBuyer : Customer {
  using Customer::Customer;

  void begin(const ProductInfo& bought) {
    PackPurchase::begin(bought);
    answer("Buy");
  }
  // Waits for the label, so a question that never comes fails here and not at a later step. The
  // pauses give a popup time to settle before the tap and to go after it.
  void answer(const std::string& button) {
    robot.until([&] { return robot.sees(button); });
    robot.wait(300);
    robot.tap(button);
    robot.wait(300);
  }
  void awaitText(std::uint32_t id, const std::string& pictureName) {
    awaitText(kv_TextL10N::INST().Get(id), pictureName);
  }
  void awaitText(const std::string& text, const std::string& pictureName) {
    robot.until([&] { return robot.sees(text); });
    robot.wait(300);
    robot.picture(pictureName);
  }
  std::string asked(const std::string& path) { return WebServer::field(latest(path), "product_id"); }
  // Searches from the newest request backwards. A path that was never asked gives an empty
  // Request, which is how the tests state that nothing was sent.
  WebServer::Request latest(const std::string& path) {
    const auto requests = web.requests();
    const auto found = std::find_if(requests.rbegin(), requests.rend(), [&](auto& it) { return it.target == path; });
    return found == requests.rend() ? WebServer::Request() : *found;
  }
};

TEST(PackPurchases, TheAgeIsAskedForOnceAndLimitsThePrice) {
  PackBuyer buyer(ON_PHONE);
  buyer.account().m_nAgeBracket = 0;
  const ProductInfo dear{.product_No = "102", .market_product_No = "crystals_dc24", .total_ca_CNT = "24"};
  buyer.begin(dear);
  buyer.awaitText("15 or younger", "age");
  buyer.answer("15 or younger");
  buyer.awaitText(kv_ConstTIDs::TILESTONECHARGE_POPUP_AGE03_01, "confirmation");
  // Turning the confirmation down sends no age, so the next attempt has to ask for it again.
  buyer.answer("No");
  EXPECT_EQ(buyer.latest(AGE).target, "");

  buyer.begin(dear);
  buyer.answer("15 or younger");
  buyer.answer("Yes");
  // The limit for the youngest stops the dear pack before the store is asked for money.
  buyer.awaitText(kv_ConstTIDs::TILESTONECHARGE_PURCHARGE_LIMIT_01, "limit");
  buyer.answer("OK");
  EXPECT_EQ(buyer.phone.payments, 0);

  buyer.begin(buyer.pack);
  // The age question comes once more after the refusal, and the older bracket lets the smaller
  // pack through.
  buyer.answer("16 to 19");
  buyer.answer("Yes");
  buyer.awaitText(7120742, "done");
  buyer.answer("OK");
  buyer.buy();
  // Both purchases of the small pack count, and the refused dear one adds nothing.
  EXPECT_EQ(buyer.phone.payments, 2);
}

TEST(PackPurchases, APackOfTheSameSizeIsNotMistakenForTheTappedOne) {
  PackBuyer buyer(BY_PORTAL);
  // Both packs hold 5, and the wrong one stands first, so a search by size would end at number 7
  // and not at 101.
  qd_CashShopHelper::VudezeDurozudPurchaseBuyList() = {{.product_No = "7", .total_ca_CNT = "5"}, buyer.pack};
  buyer.buy();
  EXPECT_EQ(buyer.asked(CHECK), "101");
  EXPECT_EQ(buyer.paidTimes(), 1);
  PackPurchase::begin({.total_ca_CNT = "5"});  // without its number nothing is asked
  buyer.answerAll();
  EXPECT_EQ(buyer.paidTimes(), 1);
}

TEST(PackPurchases, WhoHasTooFewPointsIsLedToMore) {
  const ChangedRow portal(&kv_ConstVars::PYX_URL_POINT_CHARGE), operators(&kv_ConstVars::NUV_URL_POINT_CHARGE);
  std::vector<std::string> pages;
  for (const WayToPay& way : {BY_PORTAL, BY_OPERATOR}) {
    PackBuyer buyer(way);
    kv_ConstVars::PYX_URL_POINT_CHARGE = "https://portal.example/points";
    kv_ConstVars::NUV_URL_POINT_CHARGE = "https://operator.example/points";
    // The opener refers to the local list of pages, so it is taken away below before that list is
    // gone.
    platform::setUrlOpener([&](const std::string& url) { pages.push_back(url); });
    // 99 points do not cover the pack, so "OK" leads to the offer of more points and not to a
    // charge.
    buyer.account().m_nPoints = 99;
    buyer.begin(buyer.pack);
    buyer.awaitText(way.loginState == LOGINSTATE_PYX_PC ? "Pay with points?\npoints\u00a0in hand: 99 points"
                                                        : "Pay with points?\nYou have 99 points",
                    way.name);
    buyer.answer("OK");
    buyer.awaitText("Buy points", way.name);
    buyer.answer("Buy points");
    EXPECT_EQ(buyer.account().m_nPoints, 99);
    // The flag is expected for the operator's PC login alone; the portal's page opens without it.
    EXPECT_EQ(NUVHelper::ADDNUVPOINT_BEING, way.loginState == LOGINSTATE_NUV_PC);
  }
  platform::setUrlOpener(nullptr);
  EXPECT_EQ(pages, (std::vector<std::string>{"https://portal.example/points", "https://operator.example/points"}));
}

TEST(PackPurchases, ABalanceThatComesTooLateAsksNothing) {
  PackBuyer buyer(BY_PORTAL);
  std::atomic<bool> isOver = false;
  // Holds the balance back until the client has given up and its message has been closed.
  buyer.web.next("/billing/user/get_point", [&](Reply&) {
    while (!isOver) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  });
  // The robot would otherwise wait for the very answer that is being held.
  buyer.robot.rig().waitsForNetwork = false;
  buyer.begin(buyer.pack);
  buyer.awaitText(NUVHelper::TID_LOGIN_FAILED, "no answer");
  buyer.answer("OK");
  isOver = true;
  buyer.robot.rig().waitsForNetwork = true;
  // Time for the late balance to arrive; the question it was meant for must not open now.
  buyer.robot.wait(500);
  EXPECT_FALSE(buyer.robot.sees("OK"));
  buyer.buy();
  EXPECT_EQ(buyer.paidTimes(), 1);
}

// On a PC the check is the charge, and on a phone the store asks again.
TEST(PackPurchases, AGuestMayTurnBackBeforeTheCharge) {
  for (const WayToPay& way : {ON_PHONE, BY_PORTAL}) {
    PackBuyer buyer(way);
    qd_LoginHelper::setChannelTypeUnsaved(kv_LoginChannelType::GUEST);
    buyer.begin(buyer.pack);
    // By portal the question about points comes before the guest's warning; on a phone the warning
    // comes first.
    if (!way.isPhone) buyer.answer("OK");
    buyer.answer("Cancel");
    // Turning back at the warning leaves no payment, and the same purchase can be begun anew.
    EXPECT_EQ(buyer.paidTimes(), 0);
    buyer.begin(buyer.pack);
    if (!way.isPhone) buyer.answer("OK");
    buyer.answer("Buy as guest");
    buyer.answerAll();
    EXPECT_EQ(buyer.paidTimes(), 1);
  }
}

TEST(PackPurchases, ThePurseHoldsJustItsLimit) {
  PackBuyer buyer(BY_PORTAL);
  // A pack of 5 would end one above the limit, so it is turned down before the check is even sent.
  kv_UserDB::UserStatusModel().UpdateCash({.m_nValue = kv_ConstVars::CASHSHOPHELPER_CASH_MAX - 4});
  buyer.begin(buyer.pack);
  buyer.awaitText("You cannot hold so many crystals. Spend some first.", "full purse");
  buyer.answer("OK");
  EXPECT_EQ(buyer.latest(CHECK).target, "");
  // Five below the limit the same pack fills the purse exactly, which is allowed.
  kv_UserDB::UserStatusModel().UpdateCash({.m_nValue = kv_ConstVars::CASHSHOPHELPER_CASH_MAX - 5});
  buyer.buy();
  EXPECT_EQ(buyer.paidTimes(), 1);
}

TEST(PackTiles, EachBuysItsOwnPack) {
  PackBuyer buyer(BY_PORTAL);
  bool isListed = false;
  // The list comes by a callback, and the tiles need it, so the test waits for it before it builds
  // the screen.
  qd_CashShopHelper::RequestPurchaseList([&] { isListed = true; }, nullptr);
  buyer.robot.until([&] { return isListed; });
  auto& screen = *kv_UIMgr::INST->CreateUI_Immediately<kv_CoreLayerUI>("media/ui/bin/test/shop_packs.ui.xml",
                                                                       UILayerGroup::NORMAL);
  kv_UIMgr::INST->Active(screen.GetID());
  auto& list = screen.FindCustomId_Safety<kv_ListControl>("list_packs");
  list.setItemRendererClass<kv_TileStoneChargeItem>();
  list.DataProvider().Set(qd_CashShopHelper::VudezeDurozudPurchaseBuyList());
  buyer.robot.wait(300);
  buyer.robot.picture("packs");
  EXPECT_TRUE(buyer.robot.sees("×92"));
  // The second tile must ask for product 102, the number of its own row and not that of the first.
  buyer.robot.tap({*list.GetItemRenderer(1), "btn_buy"});
  buyer.answerAll();
  EXPECT_EQ(buyer.asked(CHECK), "102");
}

}  // namespace
