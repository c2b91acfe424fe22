/*
 * Drives purchases in the phone's store through one Billing object, which the free functions below
 * start, use and drop. A fresh purchase and a loaded inventory both enter at finish, which lets
 * new orders through to checkKey, registerPurchase and consume; each step begins only when the one
 * before has been accepted. The map m_orders holds the stage of the known orders and keeps one
 * from being handled twice. The store and the web answer later through calls, so purchases are
 * copied into them.
 */
#include "game/shop/ane_billing.h"

#include <algorithm>
#include <deque>
#include <map>

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "game/login/ane_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/shop/cash_shop_helper.h"
#include "platform/system/phone_services.h"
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
  // Listeners are added before the service starts, so that no event of it is missed.
  void start() {
    store().create();
    store().add<&Billing::onPurchased>(Store::PURCHASE_SUCCEEDED, this);
    store().add<&Billing::onPurchaseFailed>(Store::PURCHASE_FAILED, this);
    store().add<&Billing::finish>(Store::INVENTORY_LOADED, this);
    store().add<&Billing::onConsumed>(Store::CONSUME_SUCCEEDED, this);
    store().add<&Billing::onConsumeFailed>(Store::CONSUME_FAILED, this);
    store().startService(kv_CoreConfig::INST->store_public_key());
  }

  void purchase(const std::string& productId) {
    // Set before the store is called, so that a failure reported during the call can clear it
    // again. The session key given along is what checkKey later reads from the purchase as its
    // developerPayload.
    m_isStoreOpen = true;
    store().purchase(productId, qd_CashShopHelper::BillingSessionKey());
  }
  bool isPaying() const {
    // Before the first purchase m_latestOrder is empty and is not found. Orders that come from the
    // inventory do not count as paying unless one of them is the latest.
    const auto latest = m_orders.find(m_latestOrder);
    return m_isStoreOpen || (latest != m_orders.end() && latest->second == UnderWay);
  }

  void finishOwned() {
    // Forgetting the postponed orders lets finish take them up again. Those under way or consumed
    // stay known and are passed over when the inventory arrives.
    std::erase_if(m_orders, [](const auto& order) { return order.second == Postponed; });
    store().loadInventory();
  }

 private:
  // What is known of an order leaves it alone: a list of owned purchases may be older than what has become of them, and
  // a second consume, which only names the product, would hit the next purchase of it before that is credited.
  enum Stage { UnderWay, Postponed, Consumed };

  void onPurchased(const Purchase& purchase) {
    m_isStoreOpen = false;
    m_latestOrder = purchase.orderId;
    finish({purchase});
  }

  void onPurchaseFailed() {
    m_isStoreOpen = false;
    qd_CashShopHelper::ShowPurchaseStartErrorPopup();
  }

  void finish(const std::vector<Purchase>& owned) {
    // emplace succeeds only for an order not yet known. If A is under way and the inventory lists
    // A and B, begun holds B alone.
    std::vector<Purchase> begun;
    for (const Purchase& purchase : owned)
      if (m_orders.emplace(purchase.orderId, UnderWay).second) begun.push_back(purchase);
    // Holds its own copy of the list, since fetchPacks may call it after finish has returned.
    const auto checkAll = [this, begun] {
      for (const Purchase& purchase : begun) checkKey(purchase);
    };
    const auto isListed = [](const Purchase& purchase) { return !numberOf(purchase).empty(); };
    // One product without a number makes all the begun orders wait for the packs. An empty list
    // counts as listed, and checkAll then does nothing.
    std::ranges::all_of(begun, isListed) ? checkAll() : qd_CashShopHelper::fetchPacks({this, checkAll});
  }

  static std::string numberOf(const Purchase& purchase) {
    return qd_CashShopHelper::ItemIdToProductID(purchase.productId);
  }

  void checkKey(const Purchase& purchase) {
    const std::string number = numberOf(purchase);
    // Still empty when the fetched packs do not list the product either. The order is then
    // forgotten without a popup, and a later inventory starts it anew.
    if (number.empty()) return breakOff(purchase, true);
    ask(purchase, "/user/check_billing_session_key", {{"BILLING_SESSION_KEY", purchase.developerPayload}}, "500",
        [=, this] { registerPurchase(purchase, number); });
  }

  void registerPurchase(const Purchase& purchase, const std::string& number) {
    // The server gets the shop's own number of the product, whereas consume below uses the store's
    // productId.
    ask(purchase, kv_ConstVars::CASHSHOPHELPER_BILLING_API_GOOGLE,
        {{"jsonData", purchase.data},
         {"signature", purchase.signature},
         {"billing_session_key", purchase.developerPayload},
         {"product_id", number}},
        "002", [=, this] { consume(purchase); });
  }

  // The silent code ends the wait without a word, as does an answer that never comes or cannot be read.
  void ask(const Purchase& purchase, const std::string& path, const platform::HttpFields& form, const char* silentCode,
           kv_Call<> accepted) {
    // Copies the purchase, which is only a reference here. silentCode is copied as a bare pointer,
    // so callers have to pass a literal.
    const auto answered = [=, this](const std::string& answer) {
      const auto code = qd_WebRequestHelper::codeOf(answer);
      code == "000" ? accepted() : breakOff(purchase, !code || code == silentCode);
    };
    const auto failed = [=, this](const platform::IoError&) { breakOff(purchase, true); };
    qd_WebRequestHelper::INST->RequestToBilling(path, form, {{this, answered}, {this, failed}});
  }

  void breakOff(const Purchase& purchase, bool isSilent) {
    // Erased, not postponed: the next inventory that lists the order begins it again at checkKey,
    // even one loaded by onConsumed.
    m_orders.erase(purchase.orderId);
    isSilent ? qd_LoadingBarHelper::EndSemiLoading() : qd_CashShopHelper::ShowPurchaseStartErrorPopup();
  }

  // One at a time, since the store does not tell which has failed.
  void consume(const Purchase& purchase) {
    // A size of 1 after the push means that nothing was under way. With A and then B, A is sent at
    // once and B waits until endConsume has removed A.
    m_consumes.push_back(purchase);
    if (m_consumes.size() == 1) store().consume(purchase.productId);
  }

  void endConsume(Stage stage) {
    // The store's answer is taken to be for the first in the queue. Its stage is noted before it
    // is popped, and the next is sent only then.
    if (m_consumes.empty()) return;
    m_orders[m_consumes.front().orderId] = stage;
    m_consumes.pop_front();
    if (!m_consumes.empty()) store().consume(m_consumes.front().productId);
  }

  void onConsumed(const Purchase& purchase) {
    endConsume(Consumed);
    // This list may still name the order just consumed; its stage Consumed makes finish pass over
    // it.
    store().loadInventory();
    qd_CashShopHelper::RefreshVudezeDurozud();
    PopupHelper::OpenPopupStype1InputString("", kv_TextL10N::INST().Get(TID_DONE));
    for (const ProductInfo& product : qd_CashShopHelper::VudezeDurozudPurchaseBuyList())
      if (product.market_product_No == purchase.productId) track(purchase, product);
  }

  void onConsumeFailed() {
    // Postponed keeps the order out of inventories loaded after other consumes. Only finishOwned,
    // called by StoreInventoryCheck, releases it for another try.
    endConsume(Postponed);
    qd_CashShopHelper::ShowPurchaseStartErrorPopup();
  }

  std::map<std::string, Stage> m_orders;
  std::deque<Purchase> m_consumes;  // the first is under way
  std::string m_latestOrder;
  bool m_isStoreOpen = false;
};
// The holder is allocated and never freed, so no destructor of it runs when the program ends.
kv_Ref<Billing>& billing = *new kv_Ref<Billing>;  // null until it is started

// The first call only starts the billing and answers false; the caller has to come again once the
// service runs.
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
  billing->purchase(pid);
  return true;
}

bool isPaying() { return billing && billing->isPaying(); }

void StoreInventoryCheck() {
  if (isReady()) billing->finishOwned();
}

void IAB_LoadItemDetails() {
  if (!isReady()) return;
  std::vector<std::string> productIds;
  for (const char* ending : ITEM_CODE) productIds.push_back(kv_CoreConfig::INST->store_package_id() + ending);
  store().loadItemDetails(productIds);
}

void resetBilling() {
  // The holder is emptied before dispose, so whatever asks meanwhile finds no billing. A later
  // purchase or check starts a new one.
  if (const auto old = std::exchange(billing, nullptr)) old->dispose();
}

}  // namespace ANEHelper
