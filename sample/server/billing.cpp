#include "server/billing.h"

#include <nlohmann/json.hpp>

#include "base/json.h"
#include "base/lookup.h"
#include "base/numbers.h"
#include "server/game_server.h"
#include "server/web_server.h"

namespace {

constexpr const char *DONE = "000", *BAD_RECEIPT = "001", *UNKNOWN_KEY = "002", *SERVER_ERROR = "500";

WebServer::Reply coded(const char* code) { return {.body = nlohmann::json{{"code", code}}.dump()}; }

Account* accountOfKey(GameServer& game, const std::string& key) {
  for (Account& account : game.world().m_vecAccount)
    if (kv_FirstWith(account.m_vecBillingKey, &BillingKey::m_strKey, key)) return &account;
  return nullptr;
}

// The same receipt again is done, and gives nothing.
const char* credit(GameServer& game, const std::string& key, const std::string& receiptText) {
  Account* const account = accountOfKey(game, key);
  if (!account) return UNKNOWN_KEY;
  nlohmann::json receipt = kv_ParseJson(receiptText);
  if (!receipt.is_object() || !receipt["orderId"].is_string() || !receipt["productId"].is_string()) return BAD_RECEIPT;
  const std::string order = receipt["orderId"], product = receipt["productId"];
  const auto mark = product.rfind("_dc");
  const int crystals = mark == product.npos ? 0 : kv_LeadingInt(product.substr(mark + 3, 3));
  if (crystals <= 0) return BAD_RECEIPT;
  if (kv_FirstWith(account->m_vecCreditedOrder, &StoreOrder::m_strId, order)) return DONE;
  account->m_vecCreditedOrder.push_back({order});
  account->m_User.m_StatusInfo.m_nCash += crystals;
  return game.save() ? DONE : SERVER_ERROR;
}

}  // namespace

void serveBilling(WebServer& web, GameServer& game) {
  web.onMainThread("/billing/user/check_billing_session_key", [&game](const WebServer::Request& request) {
    return coded(accountOfKey(game, WebServer::field(request, "BILLING_SESSION_KEY")) ? DONE : UNKNOWN_KEY);
  });
  web.onMainThread("/billing/google/billing", [&game](const WebServer::Request& request) {
    return coded(credit(game, WebServer::field(request, "billing_session_key"), WebServer::field(request, "jsonData")));
  });
}
