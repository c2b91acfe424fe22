/*
 * Takes one account, sent by the portal to the PC client, through the store: two draws, a purchase
 * of crystals with points, a coupon and the payment history. The steps share one robot and one
 * server account, and the amounts checked in a later step count what earlier ones spent. Checks
 * read both sides: the server's account directly, and the client's models and screens through the
 * robot.
 */
#include "data/enums/screen_ids.h"
#include "game/menu/navi_node_ids.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"

namespace {

using Id = UIFileCID;

// A player whom the portal's page has sent, on a PC.
struct PremiumJourney : testing::Test {
  // The server's record, whereas balance() below reads what the client believes.
  Account& account() { return robot.server.account("ann"); }
  static int balance() { return kv_UserDB::UserStatusModel().Cash(); }
  ListHand list(const char* category) { return {robot, {Id::BillingStore, std::string("list_store_") + category}}; }
  static constexpr int POINTS = 1000, CRYSTALS = 600;

  void look(const std::string& name) {
    robot.wait(500);
    robot.picture(name);
  }
  // Waits for the button to appear, then leaves 300 ms on either side of the tap for the dialogs
  // to change.
  void answer(const std::string& button) {
    robot.until([&] { return robot.sees(button); });
    robot.wait(300);
    robot.tap(button);
    robot.wait(300);
  }
  // Input must be free before the tap and again afterwards, so that the next step finds the new
  // page ready.
  void go(int node) {
    robot.awaitFreeInput();
    robot.tap(TownRobot::naviButton(node));
    robot.awaitFreeInput();
    robot.wait(500);
  }

  // Points, crystals and arguments are set before the start, because the login reads them. It ends
  // on the lottery page, where draw() expects to begin.
  void arrive() {
    robot.server.add("ann", "veteran").m_nPoints = POINTS;
    account().m_User.m_StatusInfo.m_nCash = CRYSTALS;
    robot.rig().arguments = {"--from-browser", robot.server->openSession("ann"), "2", "ann's id"};
    robot.pressStart();
    robot.agreeToTerms();
    robot.awaitLogin("ann");
    go(NaviNodeId::HOME_LOTTERY);
  }
  void buyCrystals() {
    go(NaviNodeId::STONE_STORE);
    look("packs");
    list("dragonstone").tap("A pouch of crystals", "btn_buy");
    const Target yes = Target::inPopup("btn_2");
    // In the order in which the client asks; the loop waits for each text before it taps the
    // button beside it.
    const std::pair<const char*, Target> dialogs[] = {
        {"These crystals can only be spent in the PC version. Buy them?", yes},
        {"Pay with points?\npoints\u00a0in hand: 1000 points", yes},
        {"How old are you?", "20 or older"},
        {"You are 20 or older, and may buy what you like. Is that right?", yes},
        {"Thank you for your purchase.", "OK"}};
    for (const auto& [text, button] : dialogs) {
      robot.until([&] { return robot.sees(text); });
      // The first 12 characters name the picture, as in "These crysta", so the texts must be at
      // least that long and differ there.
      look(std::string(text, 12));
      robot.tap(button);
    }
    robot.awaitFreeInput();
    look("bought");
    EXPECT_EQ(account().m_nPoints, POINTS - 480);
    // The draws made earlier cost 40 and 360, and the purchase adds 24: 600 - 400 + 24 = 224. This
    // step must therefore follow both draws.
    EXPECT_EQ(balance(), CRYSTALS - 40 - 360 + 24);
  }
  void draw(const char* button, const std::string& result, const std::string& name) {
    list("gacha").tap(0, button);
    answer("OK");
    robot.until([&] { return robot.isOpen(Id::BillingGacha); });
    robot.tap(Id::BillingGacha, "btn_skip");
    robot.until([&] { return robot.sees(result); });
    look(name);
    robot.back();
    // The screen and the result must both be gone, or the next draw could mistake the old result
    // for its own.
    robot.until([&] { return !robot.isOpen(Id::BillingGacha) && !robot.sees(result); });
    robot.awaitFreeInput();
    robot.wait(500);
  }
  void buyAndUseCoupon() {
    const int held = account().m_vecCoupon[0].m_nstack;
    go(NaviNodeId::COUPON_STORE);
    // The row holds a group of packs; naming its first child tells the robot which btn_buy is
    // meant.
    kv_CoreControl& packs = robot.control(list("coupon").row("A rich day", "group_button"));
    robot.tap({*packs.Children()[0], "btn_buy"});
    answer("OK");
    answer("My coupons");
    robot.until([&] { return robot.isOpen(Id::CouponBox); });
    look("my coupons");
    ListHand(robot, {Id::CouponBox, "list_coupon"}).tap(0, "btn_use");
    answer("OK");
    robot.until([&] { return robot.sees("It ends in 1 d 0 h 0 min"); });
    look("in force");
    answer("OK");
    // One coupon is bought and one used, so the stack ends where it began.
    EXPECT_EQ(account().m_vecCoupon[0].m_nstack, held);
    robot.back();
    robot.until([&] { return !robot.isOpen(Id::CouponBox); });
  }
  void readHistory() {
    robot.tap(TownRobot::hudItem(HudItemId::OPTIONS));
    robot.until([&] { return robot.isOpen(Id::OptionSetting); });
    robot.tap(Id::OptionSetting, "btn_notice");
    answer("What I have paid");
    robot.until([&] { return robot.isOpen(Id::BillingHistory); });
    robot.awaitFreeInput();
    look("history");
    EXPECT_TRUE(robot.sees("For 480 portal points"));
    // This is not the balance, which stood at 224 after the purchase.
    EXPECT_EQ(robot.text(Id::BillingHistory, "label_crystal_value_paid"), "84");
  }

  ChannelRobot robot{{}};
};

TEST_F(PremiumJourney, CrystalsAreBoughtSpentOnDrawsAndACouponAndFoundInTheHistory) {
  arrive();
  draw("gacha_btn_middle", "Details", "one draw");
  draw("gacha_btn_bottom", "You have won", "ten draws");
  buyCrystals();
  buyAndUseCoupon();
  readHistory();
}

}  // namespace
