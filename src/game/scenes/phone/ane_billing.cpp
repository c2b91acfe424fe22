#include <set>

#include "base/numbers.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "game/scenes/phone/ane_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/shop/cash_shop_helper.h"
#include "platform/phone_services.h"
#include "protocol/web_request_helper.h"

// The way of a purchase: paid in the store, its session key accepted by the billing server, registered and credited
// there, consumed in the store. Whatever is still owned starts again at the second step.
namespace ANEHelper {
namespace {

using platform::Purchase;
using Store = platform::StoreBilling;

constexpr const char* ITEM_CODE[] = {"_dc1", "_dc5", "_dc24", "_dc45", "_dc92", "_dc165"};  // after the package id
constexpr std::uint32_t TID_DONE = 7120742;

Store& store() { return *platform::phone().billing; }

void track(const Purchase& purchase, const ProductInfo& product) {
  SendLtvPurchase(product.market_product_No, product.product_AMT);
  platform::phone().tracking->sendPurchase({.eventName = "BuyCash",
                                            .action = "VudezeDurozud",
                                            .orderId = purchase.orderId,
                                            .itemName = product.market_product_No,
                                            .price = kv_TextNumber(product.product_AMT),
                                            .quantity = 1,
                                            .currency = "JPY"});
}

class Billing final : public kv_IBase {
 public:
  void start() {
    store().create();
    store().add<&Billing::onCheckBillingSession>(Store::PURCHASE_SUCCEEDED, this);
    store().add<&Billing::onPurchaseFailed>(Store::PURCHASE_FAILED, this);
    store().add<&Billing::onInventoryLoaded>(Store::INVENTORY_LOADED, this);
    store().add<&Billing::onConsumed>(Store::CONSUME_SUCCEEDED, this);
    store().add<&Billing::onConsumeFailed>(Store::CONSUME_FAILED, this);
    store().startService(kv_CoreConfig::INST->store_public_key());
  }

 private:
  void onPurchaseFailed() { qd_CashShopHelper::ShowPurchaseStartErrorPopup(); }

  // Each consume asks for the list anew. A purchase that is under way must not start again then: its second consume
  // would fail, and tell the player of an error.
  void onInventoryLoaded(const std::vector<Purchase>& owned) {
    for (const Purchase& purchase : owned)
      if (!m_underWay.contains(purchase.productId)) onCheckBillingSession(purchase);
  }

  void onCheckBillingSession(const Purchase& purchase) {
    m_underWay.insert(purchase.productId);
    ask(purchase, "/user/check_billing_session_key", {{"BILLING_SESSION_KEY", purchase.developerPayload}}, "500",
        [this, purchase] { registerPurchase(purchase); });
  }

  void registerPurchase(const Purchase& purchase) {
    ask(purchase, kv_ConstVars::CASHSHOPHELPER_BILLING_API_GOOGLE,
        {{"jsonData", purchase.data},
         {"signature", purchase.signature},
         {"billing_session_key", purchase.developerPayload},
         {"product_id", qd_CashShopHelper::ItemIdToProductID(purchase.productId)}},
        "002", [productId = purchase.productId] { store().consume(productId); });
  }

  // The silent code ends the wait without a word, as does an answer that never comes or cannot be read.
  void ask(const Purchase& purchase, const std::string& path, const platform::HttpFields& form, const char* silentCode,
           kv_Call<> accepted) {
    const auto breakOff = [this, productId = purchase.productId](bool isSilent) {
      m_underWay.erase(productId);
      isSilent ? qd_LoadingBarHelper::EndSemiLoading() : qd_CashShopHelper::ShowPurchaseStartErrorPopup();
    };
    const auto answered = [=](const std::string& answer) {
      const auto code = qd_WebRequestHelper::codeOf(answer);
      code == "000" ? accepted() : breakOff(!code || code == silentCode);
    };
    const auto failed = [=](const platform::IoError&) { breakOff(true); };
    qd_WebRequestHelper::INST->RequestToBilling(path, form, {{this, answered}, {this, failed}});
  }

  void onConsumed(const Purchase& purchase) {
    m_underWay.erase(purchase.productId);
    store().loadInventory();
    qd_CashShopHelper::RefreshVudezeDurozud();
    PopupHelper::OpenPopupStype1InputString("", kv_TextL10N::INST().Get(TID_DONE));
    for (const ProductInfo& product : qd_CashShopHelper::VudezeDurozudPurchaseBuyList())
      if (product.market_product_No == purchase.productId) track(purchase, product);
  }

  void onConsumeFailed() {
    m_underWay.clear();  // the store does not tell which it was
    store().loadInventory();
    qd_CashShopHelper::ShowPurchaseStartErrorPopup();
  }

  std::set<std::string> m_underWay;  // by product, of which the store holds at most one purchase
};
kv_Ref<Billing>& billing = *new kv_Ref<Billing>;  // null until it is started

bool isReady() {
  if (billing) return store().isServiceRunning();
  InitIAP();
  return false;
}

}  // namespace

bool InitIAP() {
  if (billing || !store().isSupported()) return false;
  billing = kv_Make<Billing>();
  billing->start();
  return true;
}

bool IAB_PurchaseItem(const std::string& pid) {
  if (!isReady()) return false;
  store().purchase(pid, qd_CashShopHelper::BillingSessionKey());
  return true;
}

void StoreInventoryCheck() {
  if (isReady()) store().loadInventory();
}

void IAB_LoadItemDetails() {
  if (!isReady()) return;
  std::vector<std::string> productIds;
  for (const char* ending : ITEM_CODE) productIds.push_back(kv_CoreConfig::INST->store_package_id() + ending);
  store().loadItemDetails(productIds);
}

void resetBilling() {
  if (const auto old = std::exchange(billing, nullptr)) old->dispose();
}

}  // namespace ANEHelper
