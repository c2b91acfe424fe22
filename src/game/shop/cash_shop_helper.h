#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "objects/call.h"

class kv_WebValue;

// A pack of premium currency, in the billing server's words.
struct ProductInfo {
  std::string product_No;         // at the billing server
  std::string market_product_No;  // in the phone's store
  std::string product_Name;
  std::string product_AMT, product_AMT_Money;  // the price as a number, and as it is shown
  std::string total_ca_CNT;                    // what it gives
};
int packSize(const ProductInfo& pack);  // 0 for what is no number

// The client of the billing server. Each request shows the small indicator, and its end hides it, whoever started it
// last: it guards nothing. None is ever sent again. Of the callbacks, one is called.
namespace qd_CashShopHelper {

// --- The packs. They survive the store's screen. ---

std::vector<ProductInfo>& VudezeDurozudPurchaseBuyList();  // empty from the request to its answer
void RequestPurchaseList(kv_Call<> on_complete, kv_Call<> on_error);
void fetchPacks(kv_Call<> then);  // without the indicator, and whatever comes of it
// The first that fits, or empty.
std::string ItemCountToProductID(int itemCount);
std::string ItemIdToProductID(const std::string& itemID);

// --- A purchase. PackPurchase (pack_purchase.h) leads through these. ---

// The bracket of the player's age.
enum : int { BILLING_AGE_20 = 1, BILLING_AGE_16_19, BILLING_AGE_15 };

struct CheckCalls {
  // On a phone, yes gives the key for the store. On a PC it is the charge itself.
  kv_Call<bool> answered;
  kv_Call<> refused;  // the player has been told why
  kv_Call<> failed;   // no answer, or one that cannot be read: nobody knows whether a PC's player has been charged
};
void RequestAdultCheck(const ProductInfo& pack, CheckCalls calls);               // no: the age has to be asked for
void RequestSendBillingAge(int age, const ProductInfo& pack, CheckCalls calls);  // no: the bracket's limit is reached

enum : int { ERROR_NONE, ERROR_MAX_CASH, ERROR_PURCHASE_START_ERROR };
int StartPurchase(const ProductInfo& pack);  // opens the store's payment, and leaves the indicator to its end
bool exceedsCashLimit(const ProductInfo& pack);

const std::string& BillingSessionKey();  // which ties a purchase in the store to the account. A secret
void setBillingSessionKey(std::string key);

// The balance of portal points. A late answer comes after the failure, which the player has been told of.
void ReqestGetPyxPoint(kv_Call<const std::string&> onSuccess, kv_Call<> onFailure = nullptr);

// --- The book of premium currency. Errors come with a text for the player, which may be empty. ---

using BookError = kv_Call<const std::string&>;
void Request_CrystalCount(kv_Call<const std::string&, const std::string&> on_complete, BookError on_error);
// A page of rows after the one with this id; 0: the first page.
void Request_HistoryPurchase(std::int64_t timeLiniItem, kv_Call<const kv_WebValue&> on_complete, BookError on_error);
void Request_HistoryExpired(std::int64_t timeLiniItem, kv_Call<const kv_WebValue&> on_complete, BookError on_error);

// The game server has refused the balance, or not answered: at the next entry to the home town it is asked again.
void repeatRefresh();
void onRefreshed();  // for the hook

// --- These end the indicator, too. ---

void RefreshVudezeDurozud();  // asks the game server for the balance
void ShowPurchaseStartErrorPopup();
void ShowLackOfPyxPointPopup(const std::string& pyxPoint);

void reset();  // as at the start of the program; answers under way are dropped

}  // namespace qd_CashShopHelper
