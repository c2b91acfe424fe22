/*
 * Answers the shop's requests about packs, purchases and the history of premium currency. The list
 * of packs needs no account; the other routes run on the main thread with the account that is
 * signed in. A purchase begins in checkAdult or takeAge, and both end in sell. On a PC, sell
 * completes it; elsewhere it hands out a key, which credit later demands together with the store's
 * receipt.
 */
#include "server/billing.h"

#include <fmt/chrono.h>

#include "base/capabilities_helper.h"
#include "base/lists/lookup.h"
#include "base/maths/numbers.h"
#include "base/text/json.h"
#include "game/shop/cash_shop_helper.h"
#include "protocol/login_session.h"
#include "server/game/shop/ledger.h"
#include "server/game_server.h"
#include "server/web_session.h"

namespace {

using Reply = WebServer::Reply;
using Request = WebServer::Request;
using Json = nlohmann::json;
constexpr auto field = &WebServer::field;

// The same number means different things on different routes, so each meaning has its own name.
constexpr const char *DONE = "000", *REFUSED = "001", *SERVER_ERROR = "500";
constexpr const char *NO_ACCOUNT = "001", *UNKNOWN_KEY = "002", *AGE_UNKNOWN = "002", *AGE_LIMIT = "002";
constexpr const char *FEW_PORTAL_POINTS = "003", *FEW_OPERATOR_POINTS = "004";

// The client names a pack by its number, while the store's receipt names it by storeId. Both must
// lead to the same pack in credit.
struct Pack {
  const char *number, *storeId, *name;
  int price, crystals;
};
constexpr Pack PACKS[] = {{"101", "crystals_dc5", "A handful of crystals", 100, 5},
                          {"102", "crystals_dc24", "A pouch of crystals", 480, 24},
                          {"103", "crystals_dc92", "A chest of crystals", 1800, 92}};

// The result points into the constant table and stays valid. It is null for an unknown number.
const Pack* packOf(const Request& request) {
  const std::string number = field(request, "product_id");
  const auto found = std::ranges::find_if(PACKS, [&](const Pack& pack) { return pack.number == number; });
  return found == std::end(PACKS) ? nullptr : found;
}

// The youngest may only spend little at once.
bool isTooDear(const Pack& pack, int age) {
  // A price of exactly 200 would still pass. Of the present packs, only the one for 100 does.
  constexpr int MOST = 200;
  return age == qd_CashShopHelper::BILLING_AGE_15 && pack.price > MOST;
}

// Amounts go out as text: the second pack has "480" and "480 yen".
Reply listPacks() {
  Json list = Json::array();
  for (const Pack& pack : PACKS)
    list.push_back({{"PRODUCT_NO", pack.number},
                    {"MARKET_PRODUCT_ID", pack.storeId},
                    {"PRODUCT_NAME", pack.name},
                    {"PRODUCT_AMT", std::to_string(pack.price)},
                    {"PRODUCT_AMT_DES", fmt::format("{} yen", pack.price)},
                    {"TOTAL_CA_CNT", std::to_string(pack.crystals)}});
  return coded(DONE, {{"product_list", list}});
}

class Billing {
 public:
  explicit Billing(GameServer& game) : m_game(game) {}

  // --- May the purchase start? On a PC it is made by the same answer. ---

  Reply checkAdult(Account& account, const Request& request) {
    const Pack* const pack = packOf(request);
    if (!pack) return coded(REFUSED);
    // A bracket of 0 means that no age has been taken yet. takeAge can set one and sell in the
    // same request.
    if (account.m_nAgeBracket == 0 || isTooDear(*pack, account.m_nAgeBracket)) return coded(AGE_UNKNOWN);
    return sell(account, *pack);
  }

  Reply takeAge(Account& account, const Request& request) {
    const int age = kv_LeadingInt(field(request, "age_type"));
    const Pack* const pack = packOf(request);
    // BILLING_AGE_20 is the low end of the accepted numbers and BILLING_AGE_15 the high end.
    if (!pack || age < qd_CashShopHelper::BILLING_AGE_20 || age > qd_CashShopHelper::BILLING_AGE_15)
      return coded(REFUSED);
    // Checked before the age is stored, so a purchase over the limit leaves the account's bracket
    // as it was.
    if (isTooDear(*pack, age)) return coded(AGE_LIMIT);
    account.m_nAgeBracket = age;
    return sell(account, *pack);
  }

  // --- A phone's purchase, once the store has taken the money ---

  Reply checkKey(Account& account, const Request& request) {
    return coded(owns(account, field(request, "BILLING_SESSION_KEY")) ? DONE : UNKNOWN_KEY);
  }

  // The same receipt again is done, and gives nothing.
  Reply credit(Account& account, const Request& request) {
    if (!owns(account, field(request, "billing_session_key"))) return coded(UNKNOWN_KEY);
    // The signature covers the exact text that was sent, so the text is kept beside the parsed
    // receipt. Writing the JSON anew could change its spacing and with it the signature.
    const std::string text = field(request, "jsonData");
    const Json receipt = kv_ParseJson(text);
    const std::string order = textIn(receipt, "orderId");
    const Pack* const pack = packOf(request);
    if (field(request, "signature") != storeSignature(text) || order.empty()) return coded(REFUSED);
    // The pack asked for must be the one paid for, or a receipt for 5 crystals could bring 92.
    if (!pack || textIn(receipt, "productId") != pack->storeId) return coded(REFUSED);
    // This saves again rather than just answering. If the first save failed, the order is already
    // in memory, and the client's next try writes it without giving crystals twice.
    if (kv_FirstWith(account.m_vecCreditedOrder, &StoreOrder::m_strId, order)) return saved();
    // This account has been ruled out above, so a match here means that another account has used
    // the order.
    for (const Account& other : m_game.world().m_vecAccount)
      if (kv_FirstWith(other.m_vecCreditedOrder, &StoreOrder::m_strId, order)) return coded(REFUSED);
    // The order and its crystals go into the same save, so that a repeated receipt finds both.
    account.m_vecCreditedOrder.push_back({order});
    buyCash(account, pack->crystals, std::to_string(pack->price), kv_PlatformType::Android, date());
    return saved();
  }

  // --- The book ---

  Reply tellPoints(Account& account, const Request&) {
    return coded(DONE, {{"point", std::to_string(account.m_nPoints)}});
  }

  Reply tellBalances(Account& account, const Request&) {
    // The free part is what remains of the total: 92 in all with 24 paid makes 68 free.
    const int paid = paidCash(account), all = account.m_User.m_StatusInfo.m_nCash;
    return coded(DONE, {{"paid_cash_cnt", std::to_string(paid)}, {"free_cash_cnt", std::to_string(all - paid)}});
  }

  Reply listHistory(Account& account, const Request& request) {
    return pageOf(account, request, "CA_HIST_DBID64", [](const CashEntry& entry) { return !entry.m_bExpired; });
  }
  Reply listExpired(Account& account, const Request& request) {
    return pageOf(account, request, "CA_DBID64", [](const CashEntry& entry) { return entry.m_bExpired; });
  }

 private:
  static bool owns(const Account& account, const std::string& key) {
    return kv_FirstWith(account.m_vecBillingKey, &BillingKey::m_strKey, key) != nullptr;
  }
  // A member that is not text reads as empty, which credit refuses both as an order and as a
  // product.
  static std::string textIn(const Json& receipt, const char* name) {
    const Json& member = kv_JsonMember(receipt, name);
    return member.is_string() ? member.get<std::string>() : "";
  }
  int date() const { return m_game.settings().date(); }
  // The payload leaves only if the save succeeded; otherwise the answer is the bare error code.
  Reply saved(const Json& payload = Json::object()) {
    return m_game.save() ? coded(DONE, payload) : coded(SERVER_ERROR);
  }

  // Outside a PC nothing is charged or given here. The new key is stored with the account, so that
  // checkKey and credit can recognise it.
  Reply sell(Account& account, const Pack& pack) {
    if (account.m_nPlatform != kv_PlatformType::PC) {
      const std::string& key = account.m_vecBillingKey.emplace_back(GameServer::newKey()).m_strKey;
      return saved({{"BILLING_SESSION_KEY", key}});
    }
    // Points equal to the price are enough: 480 points buy the second pack and leave 0.
    if (account.m_nPoints < pack.price)
      return coded(account.m_nChannel == kv_LoginChannelType::NUV ? FEW_OPERATOR_POINTS : FEW_PORTAL_POINTS);
    account.m_nPoints -= pack.price;
    buyCash(account, pack.crystals, std::to_string(pack.price), kv_PlatformType::PC, date());
    return saved();
  }

  // As the players' calendars have it.
  static std::string dateText(std::time_t moment) {
    // localtime_r fills this local buffer, where localtime would use one shared by the whole
    // program.
    std::tm local{};
    localtime_r(&moment, &local);
    return fmt::format("{:%Y/%m/%d %H:%M}", local);
  }

  // The latest first, after the row that the client has last. The ids need more than 32 bits.
  static Reply pageOf(const Account& account, const Request& request, const char* idName,
                      bool (*belongs)(const CashEntry&)) {
    // An entry's id is its place in the ledger plus this number, so the first entry has
    // 5000000001. Paging relies on entries keeping their places.
    constexpr std::int64_t FIRST_ID = 5'000'000'001;
    const kv_List<CashEntry>& entries = account.m_Ledger.m_vecEntry;
    // Missing or unreadable text gives 0, which stands for the first page.
    const std::int64_t last = std::atoll(field(request, "history_dbid").c_str());
    // A negative count becomes 0 before the cast, which would otherwise turn it into a huge
    // number.
    const std::size_t most = std::size_t(std::max(kv_LeadingInt(field(request, "count")), 0));
    Json rows = Json::array();
    // The place is signed so that the loop can end below 0. With five entries and a last id of
    // 5000000004, places 4 and 3 are skipped and the page starts at place 2.
    for (std::int64_t place = std::ssize(entries) - 1; place >= 0 && rows.size() < most; --place) {
      const CashEntry& entry = entries[std::size_t(place)];
      if (!belongs(entry) || (last != 0 && FIRST_ID + place >= last)) continue;
      // The count is sent without its sign; HIST_TYPE tells gains from losses.
      rows.push_back({{idName, std::to_string(FIRST_ID + place)},
                      {"CASH_CNT", std::to_string(std::abs(entry.m_nCount))},
                      {"CASH_DT", dateText(entry.m_nDate)},
                      {"CHARGE_TYPE", entry.m_bPaid ? "1" : "2"},
                      {"HIST_TYPE", entry.m_nCount > 0 ? "1" : "2"},
                      {"PAY_AMT", entry.m_strPrice},
                      {"PLATFORM_TYPE", std::to_string(entry.m_nPlatform)}});
    }
    // A page without rows is sent as null, not as an empty list.
    return coded(DONE, rows.empty() ? Json() : rows);
  }

  GameServer& m_game;
};

}  // namespace

std::string storeSignature(const std::string& receipt) {
  static const std::string key = GameServer::newKey();
  // Padded to 16 digits, so a hash of 255 ends in ff after fourteen zeros.
  return fmt::format("{:016x}", std::hash<std::string>()(key + receipt));
}

void serveBilling(WebServer& web, GameServer& game) {
  web.on("/billing/product/get_list", [](const Request&) { return listPacks(); });
  // The routes outlive this function, so each keeps a share of the object. The game is held by
  // reference and must outlive the web server's routes.
  const auto billing = std::make_shared<Billing>(game);
  const auto serve = [&](const std::string& path, Reply (Billing::*route)(Account&, const Request&)) {
    web.onMainThread("/billing" + path, [&game, billing, route](const Request& request) {
      Account* const account = signedInAccount(game, request);
      // Without a signed-in account the route is not called, so the methods can take the account
      // by reference.
      return account ? ((*billing).*route)(*account, request) : coded(NO_ACCOUNT);
    });
  };
  serve("/user/is_adult", &Billing::checkAdult);
  serve("/user/check_age_billing", &Billing::takeAge);
  serve("/user/check_billing_session_key", &Billing::checkKey);
  serve("/google/billing", &Billing::credit);
  serve("/user/get_point", &Billing::tellPoints);
  serve("/user/get_dragon_crystal", &Billing::tellBalances);
  serve("/user/get_history", &Billing::listHistory);
  serve("/user/get_expired_history", &Billing::listExpired);
}
