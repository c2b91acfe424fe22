/*
 * Shows the player's coupons as one row for each single coupon and reports the one just used. The
 * rows are rebuilt from the coupon model whenever the screen is activated or redrawn. A reply to a
 * use ends the lock that the request began and, unless refused, opens a popup with the coupon's
 * terms, which redraw fills again while it is open.
 */
#include "game/shop/coupon_box_screen.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/fillers/buffs/coupon_tiles.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/fillers/integer_row.h"
#include "game/menu/back_home.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/buff_models.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"
#include "ui/popups/popup_manager.h"

CouponBox_UI::CouponBox_UI() {
  SetBackKey(kv_BackKey_BackHome::INST());
  SetFullScreen(true);
  isPatternBG = true;
}

void CouponBox_UI::InitializedCall() {
  bind("list_coupon", m_ListHasCoupon);
  m_ListHasCoupon->setItemRendererClass<kv_TileHasCoupon>();
}

void CouponBox_UI::ActivedCall() { UpdateHasCoupon(); }

void CouponBox_UI::redraw() {
  UpdateHasCoupon();
  if (const auto terms = m_terms.lock()) fillCouponTerms(*terms, m_usedCoupon);
}

void CouponBox_UI::UpdateHasCoupon() {
  constexpr int MOST_OF_A_KIND = 999;  // whatever the server says
  std::vector<kv_Ref<db_Integer>> rows;
  // A stack of 3 becomes three rows with the same id, 1500 becomes 999, and 0 or less gives none.
  // The clamp must come before the cast, which would turn a negative count into a huge one.
  for (const CCouponData& coupon : kv_UserDB::CouponModel().GetCouponListData())
    rows.insert(rows.end(), std::size_t(std::clamp(coupon.m_nstack, 0, MOST_OF_A_KIND)),
                kv_Make<db_Integer>(coupon.m_cid));
  m_ListHasCoupon->DataProvider().Set(rows);
  qd_UIDataSettingHelper::Panel(this).show("label_booster_empty", rows.empty());
}

void CouponBox_UI::OnRecvUseCoupon(const CPacket_EXEC_COUPON_RES& answer) {
  // Ended before the error code is looked at; otherwise a refusal would leave the screen locked.
  m_lock->end();
  if (!PopupHelper::refused(answer.m_sErrorCode)) OnOpenUsedCouponInfo(answer.m_CouponCID);
}

void CouponBox_UI::OnOpenUsedCouponInfo(int couponCid) {
  // Remembered for redraw, which has only the weak reference and this id to fill the popup again.
  m_usedCoupon = couponCid;
  m_terms = InfoPopup().open(kv_ConstVars::COUPONBOX_RES_UI, nullptr, kv_PopupManager::E_POPUP_STYLE03);
  if (const auto terms = m_terms.lock()) fillCouponTerms(*terms, couponCid);
}
