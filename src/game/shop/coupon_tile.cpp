/*
 * Shows a coupon of the premium store with a row of buy buttons, one for each pack with a positive
 * count. setData drops the old buttons, creates new ones from the offer's packs and centres them;
 * a click opens the store's screen and hands it the offer and the pack. The buttons are documents
 * made by the UI manager, so the tile has to give them back to it, both on new data and on
 * disposal.
 */
#include "game/shop/coupon_tile.h"

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/premium_store_tables.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/scenes/panel.h"
#include "game/shop/billing_store_screen.h"
#include "game/shop/cash_price.h"
#include "player/pastimes/gacha_model.h"
#include "ui/controls/group.h"
#include "ui/controls/slice_panel.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;
using V = kv_ConstVars;

// A document of its own, whose texts and pictures stand in every look of the button.
static void fillButton(const Panel& button, const kv_CashItemGoodsDetailType& pack) {
  const kv_IconInfoType icon = CashPrice::icon(pack.m_GoodsCost);
  // Each look has its own copies of the controls, told apart by the postfix, so a text set in one
  // look alone would vanish when the button is hovered or pressed.
  for (const char* const look : {"_normal", "_over", "_hit", "_disable"}) {
    const Panel panel = button.withPostfix(look);
    panel.text("label_count", std::to_string(pack.m_nGoodsCount) + localText(TID::BILLINGCOUPON_GOODS_COUNT));
    panel.text("label_cost", localText(TID::BILLINGCOUPON_GOODS_COST) + std::to_string(pack.m_GoodsCost.m_nCostValue));
    panel.icon("icon_cost", icon.m_eIconType, icon.m_nIconIndex);
    if (auto* const slices = panel.find<kv_Slice9Panel>("panel"))
      slices->templateIndex =
          pack.m_nGoodsCount <= 1 ? V::TILEBILLINGCOUPON_SLICETEMPLATE_01 : V::TILEBILLINGCOUPON_SLICETEMPLATE_02;
  }
}

void kv_TileBillingCoupon::InitializedCall() {
  bind("group_button", m_buttons);
  onClick("btn_detail", [this] { openDetails(); });
}

void kv_TileBillingCoupon::dispose() {
  // Comes before the base's disposal, while the group and its children can still be reached.
  removeButtons();
  kv_TileControl::dispose();
}

const kv_CashItemInfoType* kv_TileBillingCoupon::coupon() const {
  const auto* const offer = dataAs<StoreData>();
  return offer ? offer->data : nullptr;
}

void kv_TileBillingCoupon::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  // Without an offer the tile is disabled and returns below, but only after the old buttons are
  // gone, so a reused tile keeps none of its former packs.
  SetEnableUI(this, coupon());
  removeButtons();
  if (!coupon()) return;
  Set_UILabelText("label_name", localText(coupon()->m_nNameTID));
  // Must stay a reference: addButton captures the element itself for the click, and a copy made by
  // the loop would be gone by then.
  for (const auto& pack : coupon()->m_vecGoodsList)
    if (pack.m_nGoodsCount > 0) addButton(pack);
  arrangeButtons();
}

void kv_TileBillingCoupon::addButton(const kv_CashItemGoodsDetailType& pack) {
  const auto button = kv_UIMgr::INST->CreateUI_Immediately(V::TILEBILLINGCOUPON_RES, nullptr, UILayerGroup::NORMAL);
  if (!button) return;
  fillButton(button.get(), pack);
  // Both captures point into the offer's row, which has to outlive the button.
  button->onClick("btn_buy", [offer = coupon(), &pack] {
    if (auto* const store = kv_OpenScreen<BillingStore_UI>(UIFileCID::BillingStore))
      store->OnClickBtnCouponGoods(*offer, pack);
  });
  m_buttons->AddChild(button);
}

void kv_TileBillingCoupon::arrangeButtons() {
  constexpr int GAP = 30;
  const auto& buttons = m_buttons->Children();
  if (buttons.empty()) return;
  const int width = buttons.front()->width(), count = int(buttons.size());
  // Centres the buttons with their gaps, then moves from the left edge to the pivot. With a group
  // 800 wide and three buttons of 200, (800 - 600 - 60) / 2 gives 70; a pivot of 0.5 adds 100, so
  // they stand at 170, 400 and 630. All are taken to be as wide as the first.
  double x = (m_buttons->width() - width * count - GAP * (count - 1)) / 2.0 + width * buttons.front()->pivot_x();
  for (const auto& button : buttons) {
    button->setLocal_x(kv_ToInt(x));
    x += width + GAP;
  }
}

void kv_TileBillingCoupon::removeButtons() {
  while (m_buttons && !m_buttons->Children().empty()) {
    // Holds the button across its removal, since the group may have had the last reference and
    // Destroy still needs the object.
    const kv_Ref<kv_CoreControl> button = m_buttons->Children().back();
    m_buttons->RemoveChild(button.get());
    // The manager may already be gone when the tile is disposed of late; then releasing the
    // reference has to do.
    if (kv_UIMgr::INST) kv_UIMgr::INST->Destroy(dynamic_cast<kv_CoreLayerUI*>(button.get()));
  }
}

void kv_TileBillingCoupon::openDetails() {
  if (!coupon()) return;
  if (kv_CoreLayerUI* const content = InfoPopup().open(V::TILEBILLINGCOUPON_RES_DETAIL))
    fillCouponDetail(*content, CouponCID::names().value(coupon()->m_vecGoodsList[0].m_GoodsCID));
}
