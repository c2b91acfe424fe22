/*
 * Answers two requests from the account's data: the coupons, as a notice followed by an empty
 * answer, and the present balance of premium currency.
 */
#include "protocol/messages/shop_messages.h"
#include "server/game/features.h"

namespace {

void listCoupons(Session& session, const CPacket_COUPON_INFO_REQ&) {
  session.send(CPacket_UPDATE_COUPON_NOTIFY{session.account().m_vecCoupon});
  session.send(CPacket_COUPON_INFO_RES{});
}

void tellCash(Session& session, const CPacket_REFRESH_CASH_REQ&) {
  session.send(CPacket_REFRESH_CASH_RES{.m_nValue = session.account().m_User.m_StatusInfo.m_nCash});
}

}  // namespace

void serveShop(GameServer& server) { server.on(listCoupons, tellCash); }
