#include "game/shop/cash_shop_helper.h"

#include "base/lookup.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"

namespace qd_CashShopHelper {
namespace {

struct State {
  std::vector<ProductInfo> products;
  std::string sessionKey;
};
State& state = *new State;

}  // namespace

void reset() { state = {}; }

std::vector<ProductInfo>& VudezeDurozudPurchaseBuyList() { return state.products; }

void RequestPurchaseList(const kv_Call<>&, const kv_Call<>& onError) { onError(); }

std::string ItemIdToProductID(const std::string& itemID) {
  const ProductInfo* product = kv_FirstWith(state.products, &ProductInfo::market_product_No, itemID);
  return product ? product->product_No : "";
}

const std::string& BillingSessionKey() { return state.sessionKey; }
void setBillingSessionKey(std::string key) { state.sessionKey = std::move(key); }

void RefreshVudezeDurozud() {
  qd_LoadingBarHelper::EndSemiLoading();
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_REFRESH_CASH_REQ{});
}

void ShowPurchaseStartErrorPopup() {
  qd_LoadingBarHelper::EndSemiLoading();
  const kv_TextL10N& texts = kv_TextL10N::INST();
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      "", texts.Get(kv_ConstTIDs::BILLINGSTORE_PURCHASE_ERROR), texts.Get(kv_ConstTIDs::BTN_OK), closer.closing()));
}

}  // namespace qd_CashShopHelper
