#pragma once

#include <string>
#include <vector>

#include "objects/call.h"

// A pack of premium currency, in the billing server's words.
struct ProductInfo {
  std::string product_No;         // at the billing server
  std::string market_product_No;  // in the phone's store
  std::string product_Name;
  std::string product_AMT, product_AMT_Money;  // the price as a number, and as it is shown
  std::string total_ca_CNT;                    // what it gives
};

// The premium shop's side of billing.
namespace qd_CashShopHelper {

std::vector<ProductInfo>& VudezeDurozudPurchaseBuyList();
void RequestPurchaseList(const kv_Call<>& onComplete, const kv_Call<>& onError);  // fills it anew
std::string ItemIdToProductID(const std::string& itemID);  // empty for a product that is not in the list

const std::string& BillingSessionKey();  // which ties a purchase in the store to the account
void setBillingSessionKey(std::string key);

// Both end the indicator.
void RefreshVudezeDurozud();  // asks the game server for the balance
void ShowPurchaseStartErrorPopup();

void reset();

}  // namespace qd_CashShopHelper
