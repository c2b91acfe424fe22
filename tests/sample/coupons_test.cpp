/*
 * Uses up a player's coupons, then moves the server's date and logs in again to see their effect
 * run down and end.
 */
#include "protocol/messages/login_messages.h"
#include "protocol/messages/shop_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

TEST(ServedCoupons, HelpForTheirTimeAndEndWhileThePlayerIsAway) {
  constexpr int DAY = 24 * 3600;
  SampleServer server;
  Peer bob(server, "bob", "veteran");
  const Account& account = server.account("bob");
  // A copy, since the account's own list changes below and its old length is needed at the end.
  const auto buffs = account.m_vecBuff;
  const CouponCID richDay = account.m_vecCoupon.at(0).m_cid;
  server.log();
  // Two coupons are held, so the third use finds none. Each adds a day to the same buff, which
  // gives 2 * DAY but leaves the value at 5000.
  for (const int code : {0, 0, int(NO_SUCH_ITEM)})
    EXPECT_EQ(bob.ask<CPacket_EXEC_COUPON_RES>(CPacket_EXEC_COUPON_REQ{richDay}).m_sErrorCode, code);
  EXPECT_EQ(account.m_vecCouponBuff.back().m_cid, richDay);
  EXPECT_EQ(account.m_vecCouponBuff.back().m_nRemainTime, 2 * DAY);
  EXPECT_EQ(account.m_vecBuff.back().m_nvalue, 5000);  // once, for longer

  // Counts from SampleServer::DATE, not from the last visit: one day leaves one of the two, two
  // days leave nothing. The date is set before the login, and seconds is captured by value because
  // the function outlives this call.
  const auto comeBackAfter = [&](int seconds) {
    server.date = [=] { return SampleServer::DATE + seconds; };
    Peer again(server, "bob");
    again.ask<CPacket_LOADING_COMPLETE_RES>(CPacket_LOADING_COMPLETE_REQ{});
  };
  comeBackAfter(DAY);
  EXPECT_EQ(account.m_vecCouponBuff.back().m_nRemainTime, DAY);
  comeBackAfter(2 * DAY);
  // What remains is a coupon buff the account had before.
  EXPECT_EQ(account.m_vecCouponBuff.size(), 1u);
  EXPECT_EQ(account.m_vecBuff.size(), buffs.size());
}

}  // namespace
