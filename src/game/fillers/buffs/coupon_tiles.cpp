#include "game/fillers/buffs/coupon_tiles.h"

#include "data/constants/const_tids.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/fillers/integer_row.h"
#include "game/fillers/panel.h"

void kv_TileCouponHistory::setData(kv_ListItem item) {
  kv_TileControl::setData(std::move(item));
  const auto* const row = dataAs<db_Integer>();
  qd_UIDataSettingHelper::SetEnableUI(this, row);
  if (row) fillCouponBuff(*this, row->m_int1);
}

void kv_TileCouponHistory::Update(double elapsed) {
  kv_TileControl::Update(elapsed);
  if (const auto* const row = dataAs<db_Integer>())
    Set_UILabelText("label_remaintime", couponTimeLeft(kv_ConstTIDs::TILECOUPONHISTORY_REMAINTIME, row->m_int1));
}

void kv_TileCouponHistory::OnClick() {
  if (const auto* const row = dataAs<db_Integer>()) CouponTermInfoPopupHelper::OpenPopup(row->m_int1);
}
