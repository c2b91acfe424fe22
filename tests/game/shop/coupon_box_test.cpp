/*
 * Plays the coupon box as a player would: taps a coupon, answers the question, and reads the popup
 * and the rows that follow. Using a coupon sends one request, and the answer or a later notice
 * sets the term that the popup shows. The tests let that exchange run, answer it by hand, refuse
 * it or leave it unanswered, and check that the box still shows the right rows and takes input.
 */
#include "data/enums/screen_ids.h"
#include "protocol/messages/shop_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "ui/lists/list_control.h"

namespace {

using Id = UIFileCID;

struct CouponBox : testing::Test {
  CouponBox() { robot.open(Id::CouponBox); }

  ListHand coupons() { return {robot, {Id::CouponBox, "list_coupon"}}; }
  int rows() { return coupons().control().DataProvider().length(); }
  // Works on the first row, and answer is the label of the popup's button: "OK" or "Cancel".
  void use(const char* answer) {
    coupons().tap(0, "btn_use");
    robot.until([&] { return robot.sees("Use this coupon now?"); });
    robot.tap(answer);
    robot.wait(500);
  }
  void confirm() {
    robot.tap("OK");
    robot.wait(500);
  }

  TownRobot robot;
};

TEST_F(CouponBox, ACouponIsUsedOnceThePlayerAgreesAndTellsWhatItDoes) {
  const Account& account = robot.server.account("veteran");
  robot.wait(300);
  robot.picture("coupons");
  EXPECT_EQ(rows(), 2);  // two of a kind
  coupons().tap(0, "btn_detail");
  robot.until([&] { return robot.sees("Missions pay 50 % more coins."); });
  robot.wait(300);
  robot.picture("details");
  confirm();

  use("Cancel");
  // Read from the server's account, to show that a cancelled use spent nothing there either.
  EXPECT_EQ(account.m_vecCoupon[0].m_nstack, 2);
  // Counts what remains after each use. The terms add up, one day after the first coupon and two
  // after the second, while the rows fall from 2 to 1 to 0.
  for (const int left : {1, 0}) {
    use("OK");
    robot.until([&] { return robot.sees(left ? "It ends in 1 d 0 h 0 min" : "It ends in 2 d 0 h 0 min"); });
    EXPECT_TRUE(robot.sees("Coins +50 %"));
    EXPECT_EQ(rows(), left);
    robot.picture(left ? "used" : "used again");
    confirm();
  }
  EXPECT_TRUE(robot.sees(Id::CouponBox, "label_booster_empty"));
  robot.picture("empty");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::CouponBox); });
}

TEST_F(CouponBox, TheTermFollowsANoticeThatComesAfterTheAnswer) {
  constexpr int DAY = 24 * 3600;
  const CouponCID coupon = robot.server.account("veteran").m_vecCoupon[0].m_cid;
  // The server keeps silent, so that the test can push the answer and the notice itself, in this
  // order. The popup is already open with one day when the notice comes, and has to change to two.
  robot.server.next<CPacket_EXEC_COUPON_REQ>().ignore();
  use("OK");
  robot.server.push("veteran", CPacket_EXEC_COUPON_RES{0, coupon});
  robot.until([&] { return robot.sees("It ends in 1 d 0 h 0 min"); });
  robot.server.push("veteran", CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{coupon, 2 * DAY}}});
  robot.until([&] { return robot.sees("It ends in 2 d 0 h 0 min"); });
}

TEST_F(CouponBox, ACouponThatTheTablesLackHasNothingOfTheOneBefore) {
  const int known = robot.server.account("veteran").m_vecCoupon[0].m_cid;
  // Takes away the known coupon with a count of 0 and adds one that has no table entry. Its row
  // must show an empty name and not the one drawn there before.
  robot.server.push("veteran", CPacket_UPDATE_COUPON_NOTIFY{{{known, 0}, {CouponCID(9999), 1}}});
  robot.server.settle();
  robot.wait(300);
  ASSERT_EQ(rows(), 1);
  EXPECT_EQ(robot.text(coupons().row(0, "label_name")), "");
}

TEST_F(CouponBox, TakesInputAgainAfterARefusalAndAfterAnAnswerThatNeverCame) {
  robot.server.next<CPacket_EXEC_COUPON_REQ>().refuse<CPacket_EXEC_COUPON_RES>(-29989);
  use("OK");
  confirm();
  robot.server.next<CPacket_EXEC_COUPON_REQ>().ignore();
  use("OK");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::CouponBox); });
  robot.open(Id::CouponBox);
  // Neither the refused use nor the unanswered one spent a coupon, so both rows are back.
  EXPECT_EQ(rows(), 2);
  use("OK");
  robot.until([&] { return robot.sees("It ends in 1 d 0 h 0 min"); });
}

}  // namespace
