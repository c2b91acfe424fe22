#pragma once

#include "game/items/item_receivers.h"
#include "ui/screens/layer_ui.h"
#include "ui/screens/screen_part.h"

class kv_ListControl;

// The player's coupons, a row each, to be used. The server tells the model what is left of them and what is in force.
class CouponBox_UI final : public kv_CoreLayerUI, public CouponReceiver {
 public:
  CouponBox_UI();

  void OnSendUseCoupon(const CPacket_EXEC_COUPON_REQ&) override { m_lock->begin(); }
  void OnRecvUseCoupon(const CPacket_EXEC_COUPON_RES& answer) override;

 private:
  void InitializedCall() override;
  // The monitor of the screens hears nothing of this one, so neither of these two calls its base.
  void ActivedCall() override;
  void DeActivatingCall() override {}
  void redraw() override;
  void UpdateHasCoupon();
  void OnOpenUsedCouponInfo(int couponCid);

  kv_Ref<kv_ListControl> m_ListHasCoupon;
  kv_Weak<kv_CoreLayerUI> m_terms;  // of the coupon that was used last, while they show
  int m_usedCoupon = 0;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};
