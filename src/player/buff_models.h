#pragma once

#include <map>

#include "player/model_base.h"
#include "protocol/records/player_records.h"
#include "protocol/records/shop_records.h"

struct CPacket_UPDATE_BUFF_NOTIFY;
struct CPacket_UPDATE_COUPON_BUFF_NOTIFY;
struct CPacket_UPDATE_COUPON_NOTIFY;

// The account's bonuses: buffs, coupons, and the coupons that are in force. Each list is in the order of arrival, and
// an amount of 0 or less takes a record out. All events come by a late call.

struct kv_EventType_Buff {
  static inline const kv_EventType<> UPDATE_BUFF{"updatebuff"};
};

struct kv_EventType_Coupon {
  static inline const kv_EventType<> INIT_COUPON{"initcoupon"};
  static inline const kv_EventType<kv_List<CCouponData>> UPDATE_COUPON{"updatecoupon"};  // the notice's records
  static inline const kv_EventType<> EXPIRE_COUPON{"expirecoupon"};  // a notice has named one with less than a day left
  static inline const kv_EventType<> UPDATE_COUPON_BUFF{"updatecouponbuff"};
};

class kv_BuffModel final : public kv_ReadyModel {
 public:
  // The types that the client reads.
  enum : int { MONEY = 1, EXPERIENCE, NO_WEAR = 4, REINFORCEMENT, COMBINATION, DRAGON_FARM, ATTACK, DEFENCE, MAX_HP };

  using kv_ReadyModel::kv_ReadyModel;
  void ClearAll() override {
    changed();
    m_buffs.clear();
  }

  void UpdateBuffInfoList(const CPacket_UPDATE_BUFF_NOTIFY& notice);
  const kv_List<CBuffData>& GetBuffListData() const { return m_buffs; }
  const CBuffData* GetBuffData(int type) const;

 private:
  kv_List<CBuffData> m_buffs;
};

// ClearAll() leaves the coupons.
class kv_CouponModel final : public kv_DataModelBase {
 public:
  using kv_DataModelBase::kv_DataModelBase;

  // The list comes as notices between these two.
  void InitBeginCouponInfo() { m_coupons.clear(); }
  void InitEndCouponInfo();
  void UpdateCouponInfo(const CPacket_UPDATE_COUPON_NOTIFY& notice);  // silent before the first list has ended

  const kv_List<CCouponData>& GetCouponListData() const { return m_coupons; }
  const CCouponData* FindCouponByCID(int cid) const;

 private:
  kv_List<CCouponData> m_coupons;
};

class kv_CouponBuffModel final : public kv_ReadyModel {
 public:
  static constexpr int LIMIT_REMAIN_TIME = 86400;  // seconds; with less it is about to expire

  using kv_ReadyModel::kv_ReadyModel;
  void ClearAll() override;

  void UpdateCouponBuffInfoList(const CPacket_UPDATE_COUPON_BUFF_NOTIFY& notice);
  const kv_List<CCouponBuffData>& GetBuffListData() const { return m_buffs; }  // with the times as they were told

  // What is left now of the one at that place, by the real clock; 0 where there is none. Only the server ends one, so
  // they may be negative.
  int GetRemainDay(int index) const { return int(remainingSeconds(index) / 86400); }
  int GetRemainHour(int index) const { return int(remainingSeconds(index) / 3600 % 24); }
  int GetRemainMinute(int index) const { return int(remainingSeconds(index) / 60 % 60); }

 private:
  std::int64_t remainingSeconds(int index) const;

  kv_List<CCouponBuffData> m_buffs;
  std::map<int, std::int64_t> m_toldAt;  // by coupon
};
