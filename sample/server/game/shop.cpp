/*
 * Answers the request for coupons with a notice of the account's list and then an empty answer,
 * and tells the running coupon buffs once loading is complete.
 */
#include "protocol/messages/shop_messages.h"
#include "server/game/features.h"

namespace {

void listCoupons(Session& session, const CPacket_COUPON_INFO_REQ&) {
  session.send(CPacket_UPDATE_COUPON_NOTIFY{session.account().m_vecCoupon});
  session.send(CPacket_COUPON_INFO_RES{});
}

void tellCouponBuffs(Session& session) {
  session.send(CPacket_UPDATE_COUPON_BUFF_NOTIFY{session.account().m_vecCouponBuff});
}

}  // namespace

void serveShop(GameServer& server) {
  server.on(listCoupons);
  server.atLoadComplete.push_back(tellCouponBuffs);
}
