/*
 * Drives the coupon, buff and charge popups and reads their labels back. Notices from the server
 * bring coupons and buffs in; the popup helpers then open, refuse or close windows, and several
 * tests ask the shared popup manager whether one is still open. The waits give popups time to come
 * and go before the next tap or read.
 */
#include "data/tables/items/premium_store_tables.h"
#include "game/fillers/buffs/buff_popup.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/fillers/buffs/expire_coupon_popup.h"
#include "game/menu/charge_prompt.h"
#include "protocol/messages/shop_messages.h"
#include "support/journeys/signing_robot.h"
#include "support/robot/list_hand.h"
#include "support/stages/item_stage.h"

namespace {

int coupon(std::string_view key) { return CouponCID::names().value(key); }

void awaitNoPopup(Robot& robot) {
  robot.until([] { return !kv_UIMgr::INST->IsExistActivedPopupWindow(); });
}

TEST(CouponJourney, ACouponThatEndsSoonOpensItsPopupWithEachNotice) {
  SigningRobot robot;
  robot.signIn("veteran");
  EXPECT_FALSE(ExpireCouponBuffPopupHelper::IsOpen());
  const auto notify = [&] {
    // 5430 seconds are 1 h 30 min and 30 s, shown without the seconds; the spare half minute keeps
    // the text the same through the short waits. A full day, 86400, is not yet listed.
    robot.server.push("veteran",
                      CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{coupon("rich_day"), 86400}, {coupon("long_evening"), 5430}}});
    robot.server.settle();
    robot.until(ExpireCouponBuffPopupHelper::IsOpen);
  };
  notify(), notify();
  robot.wait(300);
  ListHand coupons(robot, Target::inPopup("list_expire_coupon"));
  ASSERT_EQ(coupons.texts().size(), 1u);
  EXPECT_EQ(robot.text(coupons.row(0, "label_remaintime")), "0 d 1 h 30 min");
  robot.picture("expiring");

  ChangedRow row(kv_DataFactory::CouponInfo().Get(coupon("long_evening")));
  // at(2) needs a coupon with three buffs or more; emptying the third leaves the two rows counted
  // below.
  row->m_vecBuffList.at(2).m_eBuff_Type = BuffType::NIL;  // as an empty cell reads
  coupons.tap("A long evening");
  robot.wait(300);
  EXPECT_EQ(robot.text(Target::inPopup("label_expiretime")), "It ends in 0 d 1 h 30 min");
  EXPECT_EQ(ListHand(robot, Target::inPopup("list_buff")).texts().size(), 2u);
  robot.picture("terms");
  robot.back();
  robot.wait(300);
  robot.back();
  awaitNoPopup(robot);
  EXPECT_FALSE(ExpireCouponBuffPopupHelper::IsOpen());

  // The first ends, and the next line is still about its own.
  const int ending = coupon("long_evening"), next = coupon("rich_day");
  const auto tell = [&](int cid, int seconds) {
    robot.server.push("veteran", CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{cid, seconds}}});
    robot.server.settle();
    robot.wait(300);
  };
  tell(next, 5430), tell(ending, 60);
  EXPECT_EQ(coupons.texts().size(), 2u);
  // Zero seconds end the coupon. With its row gone, a tap on the other must open that coupon's own
  // terms.
  tell(ending, 0);
  robot.tap("A rich day");
  robot.wait(300);
  EXPECT_EQ(robot.text(Target::inPopup("label_expiretime")), "It ends in 0 d 1 h 30 min");
  robot.back();
  robot.wait(300);
  tell(next, 0);
  awaitNoPopup(robot);
}

TEST(CouponPopups, OneAtATimeUntilItEndsInAnyWay) {
  using namespace CouponInfoPopupHelper;
  ItemStage robot;
  ChangedRow row(kv_DataFactory::CouponInfo().Get(coupon("rich_day")));
  row->m_vecBuffList.front().m_nBuff_Value = 35;
  std::string confirmed;
  EXPECT_TRUE(OpenPopup(coupon("rich_day"), [&] { confirmed += "first"; }));
  // The refused call must leave the first callback in place; its own would have shown up in
  // confirmed.
  EXPECT_FALSE(OpenPopup(coupon("rich_day"), [&] { confirmed += "second"; }));
  robot.wait(300);
  EXPECT_EQ(robot.text(Target::inPopup("label_desc")), "Missions pay 0.35 % more coins.");
  robot.picture("coupon");
  robot.tap("OK");
  EXPECT_EQ(confirmed, "first");
  EXPECT_FALSE(ClosePopup());

  EXPECT_TRUE(OpenPopup(9999));
  // The window goes here without ClosePopup(), and IsOpenedPopup() has to notice.
  kv_UIMgr::INST->DestoryForce();
  EXPECT_FALSE(IsOpenedPopup());
  for (const int index : {-1, 1}) CouponTermInfoPopupHelper::OpenPopup(index);
  EXPECT_FALSE(kv_UIMgr::INST->IsExistActivedPopupWindow());
}

TEST(BuffPopup, EachHasItsOwnBubbleWhichKeepsToTheMiddle) {
  ItemStage robot;
  robot.push(CPacket_UPDATE_BUFF_NOTIFY{{{1, 35}, {2, 2000}, {8, 1250}, {77, 1}}});
  ApplyBuffInfoPopupHelper::OpenPopup();
  // The second popup opens with these buffs at zero and lies over the first. Once it is closed,
  // the first still lists the buffs it was opened with.
  robot.push(CPacket_UPDATE_BUFF_NOTIFY{{{5, 0}, {1, 0}, {2, 0}, {8, 0}, {77, 0}}});
  ApplyBuffInfoPopupHelper::OpenPopup();
  robot.until([&] { return robot.sees(Target::inPopup("label_nobuff")); });
  robot.tap(Target::inPopup("btn_ok"));
  robot.wait(500);

  const Target bubble = Target::inPopup("group_desc_txt");
  ListHand buffs(robot, Target::inPopup("list_buff"));
  EXPECT_FALSE(robot.sees(Target::inPopup("label_nobuff")));
  buffs.tap("Full purse");
  EXPECT_EQ(robot.text(bubble), "Missions pay 0.35 % more coins.");
  // Row 1 starts left of its bubble and row 3 right of its own, so both bubbles lean to the
  // middle.
  EXPECT_GT(robot.box(bubble).x, robot.box(buffs.row(1)).x);
  buffs.tap("Strong arm");
  EXPECT_LT(robot.box(bubble).x, robot.box(buffs.row(3)).x);
  robot.picture("buffs");
  robot.tap("What helps you now");
  EXPECT_FALSE(robot.sees(bubble));
  buffs.tap(4);
  EXPECT_FALSE(robot.sees(bubble));
}

TEST(ChargePrompt, ShowsTheBalanceAndClosesByEitherButton) {
  ItemStage robot;
  qd_UIDataSettingHelper::OpenChargeDragonStonePopup();
  robot.until([&] { return robot.text(Target::inPopup("label_count")) == "200"; });
  robot.tap("Cancel");
  awaitNoPopup(robot);
  qd_UIDataSettingHelper::ChargeNUVPointPopup();
  robot.tap("Buy points");
  awaitNoPopup(robot);
}

}  // namespace
