/*
 * Fills the tiles for coupons the player has and for those in force, and answers their taps. Both
 * take a db_Integer, but m_int1 means different things: in kv_TileHasCoupon it is the coupon's id,
 * in kv_TileCouponHistory a place in the list of kv_CouponBuffModel. Texts, icons and popups come
 * from the shared coupon functions.
 */
#include "game/fillers/buffs/coupon_tiles.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/fillers/integer_row.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"

void kv_TileHasCoupon::InitializedCall() {
  onClick("btn_detail", [this] { openDetail(); });
  onClick("btn_use", [this] { askToUse(); });
}

void kv_TileHasCoupon::setData(kv_ListItem item) {
  const auto* const row = qd_UIDataSettingHelper::takeItem<db_Integer>(*this, std::move(item));
  if (row) fillCouponHead(*this, row->m_int1);
}

void kv_TileHasCoupon::openDetail() {
  const auto* const row = dataAs<db_Integer>();
  // Opens a popup of its own and not the shared one of CouponInfoPopupHelper, so that one being
  // open does not stop it.
  kv_CoreLayerUI* const content = row ? InfoPopup().open(kv_ConstVars::TILEHASCOUPON_RES_DETAIL) : nullptr;
  if (content) fillCouponDetail(*content, row->m_int1);
}

void kv_TileHasCoupon::askToUse() {
  const auto* const row = dataAs<db_Integer>();
  if (!row) return;
  PopupHelper::confirm(qd_UIDataSettingHelper::localText(kv_ConstTIDs::TILEHASCOUPON_USE_DESC),
                       [cid = row->m_int1] { kv_NetworkUtil::PhysicalSocket().Send(CPacket_EXEC_COUPON_REQ{cid}); });
}

void kv_TileCouponHistory::setData(kv_ListItem item) {
  const auto* const row = qd_UIDataSettingHelper::takeItem<db_Integer>(*this, std::move(item));
  if (row) fillCouponBuff(*this, row->m_int1);
}

void kv_TileCouponHistory::Update(double elapsed) {
  kv_TileControl::Update(elapsed);
  // Writes just the time again on each update, so that it runs down while the tile shows; icon and
  // name stay from setData.
  if (const auto* const row = dataAs<db_Integer>())
    Set_UILabelText("label_remaintime", couponTimeLeft(kv_ConstTIDs::TILECOUPONHISTORY_REMAINTIME, row->m_int1));
}

void kv_TileCouponHistory::OnClick() {
  if (const auto* const row = dataAs<db_Integer>()) CouponTermInfoPopupHelper::OpenPopup(row->m_int1);
}
