/*
 * Keeps the lists of buffs and coupons in step with the server's notices. Each notice is merged
 * record by record, and then listeners are told by a late call, so they find the lists complete.
 */
#include "player/buff_models.h"

#include "base/lists/lookup.h"
#include "base/time/time_helper.h"
#include "protocol/messages/shop_messages.h"

namespace {

// Replaces the record with the same key in its place, or appends a new one. An amount of 0 or less
// removes it, and is never added.
template <class Record, class Key>
void merge(kv_List<Record>& list, const Record& record, Key Record::*key, int Record::*amount) {
  Record* const held = kv_FirstWith(list, key, record.*key);
  if (record.*amount <= 0) kv_EraseFound(list, held);
  else if (held) *held = record;
  else list.push_back(record);
}

}  // namespace

void kv_BuffModel::UpdateBuffInfoList(const CPacket_UPDATE_BUFF_NOTIFY& notice) {
  for (const CBuffData& buff : notice.m_BuffListVec) merge(m_buffs, buff, &CBuffData::m_stype, &CBuffData::m_nvalue);
  DispatchEventWith(kv_EventType_Buff::UPDATE_BUFF);
}

const CBuffData* kv_BuffModel::GetBuffData(int type) const { return kv_FirstWith(m_buffs, &CBuffData::m_stype, type); }

void kv_CouponModel::InitEndCouponInfo() {
  InitFlagOn();
  DispatchEventWith(kv_EventType_Coupon::INIT_COUPON);
}

void kv_CouponModel::UpdateCouponInfo(const CPacket_UPDATE_COUPON_NOTIFY& notice) {
  for (const CCouponData& coupon : notice.m_CouponListVec)
    merge(m_coupons, coupon, &CCouponData::m_cid, &CCouponData::m_nstack);
  // Records are merged even before the first list has ended; only the event is held back.
  if (isInitModelData()) DispatchEventWith(kv_EventType_Coupon::UPDATE_COUPON, notice.m_CouponListVec);
}

const CCouponData* kv_CouponModel::FindCouponByCID(int cid) const {
  return kv_FirstWith(m_coupons, &CCouponData::m_cid, cid);
}

void kv_CouponBuffModel::ClearAll() {
  changed();
  m_buffs.clear();
  m_toldAt.clear();
}

void kv_CouponBuffModel::UpdateCouponBuffInfoList(const CPacket_UPDATE_COUPON_BUFF_NOTIFY& notice) {
  bool oneExpires = false;
  for (const CCouponBuffData& buff : notice.m_CouponBuffListVec) {
    merge(m_buffs, buff, &CCouponBuffData::m_cid, &CCouponBuffData::m_nRemainTime);
    // The remaining time counts from this moment, so each notice restarts it.
    m_toldAt[buff.m_cid] = qd_TimeHelper::GetRealTickCount();
    oneExpires |= buff.m_nRemainTime > 0 && buff.m_nRemainTime < LIMIT_REMAIN_TIME;
  }
  if (oneExpires) DispatchEventWith(kv_EventType_Coupon::EXPIRE_COUPON);
  DispatchEventWith(kv_EventType_Coupon::UPDATE_COUPON_BUFF);
}

// Told 90000 seconds and asked 5500 ms later, it gives 90000 - 5 = 89995, which reads as 1 day, 0
// hours and 59 minutes.
std::int64_t kv_CouponBuffModel::remainingSeconds(int index) const {
  if (index < 0 || index >= std::ssize(m_buffs)) return 0;
  const CCouponBuffData& buff = m_buffs[std::size_t(index)];
  return buff.m_nRemainTime - (qd_TimeHelper::GetRealTickCount() - m_toldAt.at(buff.m_cid)) / 1000;
}
