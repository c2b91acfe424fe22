/*
 * Turns a coupon that the player owns into timed buffs and takes them off again when the time is
 * up. No timer runs: the remaining seconds are brought up to date when loading completes and when
 * a coupon is used, from the date of the last count. The account keeps the running coupons by
 * kind, and in a second list the sums of their buffs.
 */
#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/premium_store_tables.h"
#include "protocol/messages/shop_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

// Only these two of a coupon's buffs are buffs of the player's, too. They count when a mission pays.
void changeBuffs(Session& session, CouponCID kind, int sign) {
  kv_List<CBuffData>& buffs = session.account().m_vecBuff;
  for (const kv_CouponBuffType& each : kv_DataFactory::CouponInfo().Get(kind)->m_vecBuffList) {
    if (each.m_eBuff_Type != BuffType::Money && each.m_eBuff_Type != BuffType::Experience) continue;
    CBuffData* buff = kv_FirstWith(buffs, &CBuffData::m_stype, int(each.m_eBuff_Type));
    if (!buff) buff = &buffs.emplace_back(CBuffData{int(each.m_eBuff_Type)});
    // Different kinds add up: 10 and 20 make 30, and 10 remains when the second ends. A buff that
    // falls to 0 is still sent, so that the client hears of its end, and goes after the loop.
    buff->m_nvalue = std::max(buff->m_nvalue + sign * each.m_nBuff_Value, 0);
    session.send(CPacket_UPDATE_BUFF_NOTIFY{{*buff}});
  }
  std::erase_if(buffs, [](const CBuffData& buff) { return buff.m_nvalue == 0; });
}

// The time runs on while the player is away.
void countDown(Session& session) {
  Account& account = session.account();
  const int now = session.server().settings().date();
  const int passed = account.m_nCouponDate == 0 ? 0 : now - account.m_nCouponDate;
  account.m_nCouponDate = now;
  for (CCouponBuffData& buff : account.m_vecCouponBuff) {
    buff.m_nRemainTime = std::max(buff.m_nRemainTime - passed, 0);
    if (buff.m_nRemainTime == 0) changeBuffs(session, buff.m_cid, -1);
  }
  // Sent before the erasing, so that ended coupons go out with 0 seconds.
  session.send(CPacket_UPDATE_COUPON_BUFF_NOTIFY{account.m_vecCouponBuff});
  std::erase_if(account.m_vecCouponBuff, [](const CCouponBuffData& buff) { return buff.m_nRemainTime == 0; });
}

// One that is in force already runs for longer.
void start(Session& session, const kv_CouponInfoType& coupon) {
  kv_List<CCouponBuffData>& running = session.account().m_vecCouponBuff;
  CCouponBuffData* buff = kv_FirstWith(running, &CCouponBuffData::m_cid, coupon.m_cidKey);
  if (!buff) {
    changeBuffs(session, coupon.m_cidKey, 1);
    buff = &running.emplace_back(CCouponBuffData{coupon.m_cidKey});
  }
  // 1 day, 2 hours and 30 minutes make 1590 minutes, so 95400 seconds.
  buff->m_nRemainTime += ((coupon.m_nBuff_Days * 24 + coupon.m_nBuff_Hours) * 60 + coupon.m_nBuff_Minutes) * 60;
  session.send(CPacket_UPDATE_COUPON_BUFF_NOTIFY{{*buff}});
}

void useCoupon(Session& session, const CPacket_EXEC_COUPON_REQ& request) {
  const auto* const coupon = kv_DataFactory::CouponInfo().Get(request.m_CouponCID);
  if (!coupon || !takeCoupon(session, request.m_CouponCID))
    return session.send(CPacket_EXEC_COUPON_RES{NO_SUCH_ITEM, request.m_CouponCID});
  // Counting first moves the date to now; otherwise the next count would charge the new coupon for
  // time before its use.
  countDown(session);
  start(session, *coupon);
  session.send(CPacket_EXEC_COUPON_RES{0, request.m_CouponCID});
}

}  // namespace

void serveCoupons(GameServer& server) {
  server.on(useCoupon);
  server.atLoadComplete.push_back(countDown);
}
