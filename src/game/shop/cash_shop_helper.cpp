/*
 * Asks the billing server for packs, purchase checks and the book of currency, and the game server
 * for the balance. A request's two handlers are wrapped by loaderOf, mostly through waiting, which
 * adds the indicator, and the reply then reaches the caller's callbacks. The packs, the store key
 * and the mark of an outdated balance share one State, which reset replaces. A purchase takes a
 * pack from the list, then a check, the age if that check says no, and on a phone StartPurchase;
 * RefreshVudezeDurozud fetches the new balance afterwards.
 */
#include "game/shop/cash_shop_helper.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <memory>

#include "base/capabilities_helper.h"
#include "base/lists/lookup.h"
#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "files/url_loader_helper.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/menu/charge_prompt.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "game/shop/ane_billing.h"
#include "platform/loop.h"
#include "platform/network.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "protocol/web_answer.h"
#include "protocol/web_request_helper.h"
#include "ui/popups/dialog_closer.h"

using qd_UIDataSettingHelper::localText;

// The count arrives as text. A negative reading is raised to 0, so that a pack can never lower the
// sum in exceedsCashLimit.
int packSize(const ProductInfo& pack) { return std::max(kv_LeadingInt(pack.total_ca_CNT), 0); }

namespace qd_CashShopHelper {
namespace {

using TID = kv_ConstTIDs;
using Web = qd_WebRequestHelper;
using Form = platform::HttpFields;

constexpr std::uint32_t TID_BUY_POINTS = 7110041, TID_LOGIN_NEEDED = 7120785, TID_NO_ANSWER = 7120799;
constexpr std::uint32_t TID_FEW_PORTAL_POINTS = 7120908, TID_PORTAL_POINTS = 7120909, TID_PORTAL_HAVE = 7120910;
constexpr std::uint32_t TID_FEW_OPERATOR_POINTS = 7120739, TID_OPERATOR_POINTS = 7120740, TID_OPERATOR_HAVE = 7120741;

// It also owns the requests.
struct State final : kv_IBase {
  std::vector<ProductInfo> products;
  std::string sessionKey;
  bool isBalanceOld = false;  // since the last request for it
};
// The holder itself is allocated once and never deleted, so no destructor runs on it at exit, when
// other globals may already be gone. Code must go through this name each time, since reset puts
// another State behind it.
kv_Ref<State>& state = *new kv_Ref(kv_Make<State>());

// A message that says nothing is no answer: it fails, as a lost connection does.
Web::Loader loaderOf(kv_Call<const kv_WebAnswer&> answered, kv_Call<const std::string&> failed) {
  // `failed` is copied here because the second handler below moves the original away. Both
  // handlers are tied to the current state, which is how reset drops answers under way.
  const auto complete = [answered = std::move(answered), failed](std::string& text) {
    const kv_WebAnswer answer(text);
    answer.code().empty() ? failed("The answer cannot be read.") : answered(answer);
  };
  return {{state.get(), complete},
          {state.get(), [failed = std::move(failed)](const platform::IoError& error) { failed(error.text); }}};
}

// Ends the indicator before the call, not after it. A callback may start a request of its own, as
// tellLackOfPortalPoints does from within check; ending afterwards would hide the indicator that
// this new request has just started.
template <class... Args>
kv_Call<Args...> endingIndicator(kv_Call<Args...> call) {
  return [call = std::move(call)](Args... args) {
    qd_LoadingBarHelper::EndSemiLoading();
    call(args...);
  };
}

// The start here is paired with an end in whichever handler runs. Call it only when the request is
// really about to be sent, or nothing will end the indicator.
Web::Loader waiting(kv_Call<const kv_WebAnswer&> answered, kv_Call<const std::string&> failed) {
  qd_LoadingBarHelper::StartSemiLoading();
  return loaderOf(endingIndicator(std::move(answered)), endingIndicator(std::move(failed)));
}

// A refusal returns before the list is touched, so fetchPacks keeps the packs it had. A success
// replaces the whole list, which ends references to its former elements.
bool takePacks(const kv_WebAnswer& answer) {
  if (!answer.succeeded()) return false;
  state->products.clear();
  for (const kv_WebValue& product : answer.payload()["product_list"].items())
    state->products.push_back({.product_No = product["PRODUCT_NO"].text(),
                               .market_product_No = product["MARKET_PRODUCT_ID"].text(),
                               .product_Name = product["PRODUCT_NAME"].text(),
                               .product_AMT = product["PRODUCT_AMT"].text(),
                               .product_AMT_Money = product["PRODUCT_AMT_DES"].text(),
                               .total_ca_CNT = product["TOTAL_CA_CNT"].text()});
  return true;
}

// A phone without the key could pay, and nobody would know for whom.
bool takeKey(const kv_WebAnswer& answer) {
  // On a PC the reply to the check already settles the charge, so no key is looked for.
  if (!qd_CapabilitiesHelper::IsMobile()) return true;
  const std::string key = answer.payload()["BILLING_SESSION_KEY"].text();
  // An empty key leaves the stored one alone and makes the result false, so check does not report
  // a yes.
  if (!key.empty()) state->sessionKey = key;
  return !key.empty();
}

// A balance that comes after the player was told that there is none opens nothing.
void tellLackOfPortalPoints() {
  // Both callbacks share the flag. If the timer of ReqestGetPyxPoint runs out at 5 seconds, the
  // failure clears it, and a balance that arrives at 7 seconds finds false and shows no second
  // popup.
  const auto isAwaited = std::make_shared<bool>(true);
  ReqestGetPyxPoint(
      [isAwaited](const std::string& point) {
        if (*isAwaited) ShowLackOfPyxPointPopup(point);
      },
      [isAwaited] { *isAwaited = false; });
}

void tellLackOfOperatorPoints() {
  // The balance below belongs to an operator login; with any other login the player is told to log
  // in, and no points are offered.
  if (qd_LoginHelper::LoginState() != LOGINSTATE_NUV_PC)
    return PopupHelper::OpenPopupStype1InputString("", localText(TID_LOGIN_NEEDED));
  PopupHelper::OpenPopupStype1InputString(
      "",
      fmt::format("{}\n{} {} {}", localText(TID_FEW_OPERATOR_POINTS), localText(TID_OPERATOR_HAVE),
                  NUVHelper::CARRY_NUV_POINT(), localText(TID_OPERATOR_POINTS)),
      TID_BUY_POINTS, TID::BTN_CANCEL, false, [] {
        NUVHelper::ADDNUVPOINT_BEING = true;
        qd_UIDataSettingHelper::NUVPotinChargeBrowser();
      });
}

// `tells` is for the codes about too few points. Nothing is sent for a pack without a number.
void check(const std::string& path, Form form, const ProductInfo& pack, const CheckCalls& calls,
           const std::map<std::string, void (*)()>& tells) {
  if (pack.product_No.empty()) return calls.failed();
  form.emplace_back("product_id", pack.product_No);
  // Everything is captured by value, since the caller's callbacks and the map are gone by the time
  // the reply comes.
  const auto answered = [=](const kv_WebAnswer& answer) {
    const auto lack = tells.find(answer.code());
    // The order decides the outcome: 002 is a plain no, then a success that also has its key is a
    // yes, and only then do the codes about points count. A success without a key on a phone
    // therefore falls through to failed, unless its code is in the map.
    if (answer.code() == "002") return calls.answered(false);
    if (answer.succeeded() && takeKey(answer)) return calls.answered(true);
    if (lack == tells.end()) return calls.failed();
    // The caller hears of the refusal first, so that it can close its own step before the popup or
    // the next request begins.
    calls.refused();
    lack->second();
  };
  // On a PC this request is the charge itself, so a second sending could charge twice; hence
  // POST_ONCE.
  Web::INST->RequestToBilling(path, form, waiting(answered, [calls](const std::string&) { calls.failed(); }),
                              Web::POST_ONCE);
}

void askBook(const std::string& name, const std::string& path, const Form& form,
             const kv_Call<const kv_WebValue&>& on_complete, const BookError& on_error) {
  // Only code 950 passes the server's message on. Other refusals give an empty text, while a lost
  // connection or an unreadable answer gives the request's name and the reason.
  const auto answered = [=](const kv_WebAnswer& answer) {
    if (answer.succeeded()) return on_complete(answer.payload());
    on_error(answer.code() == "950" ? name + " - value.code 950 \r\n" + answer.message() : "");
  };
  const auto failed = [=](const std::string& reason) { on_error(name + " - ON_IO_ERROR \r\n" + reason); };
  Web::INST->RequestToBilling(path, form, waiting(answered, failed));
}

// The row id is the last one the caller already has, so paging means passing that of the final row
// received.
Form pageAfter(std::int64_t row) {
  return {{"history_dbid", std::to_string(row)}, {"count", std::to_string(kv_ConstVars::CASHSHOPHELPER_HISTORY_COUNT)}};
}

}  // namespace

// The new State is in place before the old one is disposed of, so whatever runs during disposal
// already finds a valid, empty one.
void reset() { std::exchange(state, kv_Make<State>())->dispose(); }

// --- The packs ---

std::vector<ProductInfo>& VudezeDurozudPurchaseBuyList() { return state->products; }

void RequestPurchaseList(kv_Call<> on_complete, kv_Call<> on_error) {
  // Cleared at once, so no pack of an earlier list can be chosen while the request runs; after a
  // failure the list stays empty.
  state->products.clear();
  const auto answered = [=](const kv_WebAnswer& answer) { takePacks(answer) ? on_complete() : on_error(); };
  Web::INST->RequestToBilling(kv_ConstVars::CASHSHOPHELPER_URL_PURCHASELIST, {},
                              waiting(answered, [on_error](const std::string&) { on_error(); }));
}

// Unlike RequestPurchaseList it does not clear the list first, and it calls `then` on success,
// refusal and failure alike. The caller has to look at the list to learn what came of it.
void fetchPacks(kv_Call<> then) {
  const auto answered = [then](const kv_WebAnswer& answer) { takePacks(answer), then(); };
  Web::INST->RequestToBilling(kv_ConstVars::CASHSHOPHELPER_URL_PURCHASELIST, {},
                              loaderOf(answered, [then](const std::string&) { then(); }));
}

std::string ItemCountToProductID(int itemCount) {
  // packSize is the projection, so the number is compared with each pack's parsed count; of two
  // packs with equal counts the earlier in the server's order wins.
  const auto found = std::ranges::find(state->products, itemCount, packSize);
  return found == state->products.end() ? "" : found->product_No;
}

std::string ItemIdToProductID(const std::string& itemID) {
  const ProductInfo* product = kv_FirstWith(state->products, &ProductInfo::market_product_No, itemID);
  return product ? product->product_No : "";
}

// --- A purchase ---

void RequestAdultCheck(const ProductInfo& pack, CheckCalls calls) {
  // The map names the codes that end in a popup of their own; codes that neither it nor check
  // knows end in failed.
  check(kv_ConstVars::CASHSHOPHELPER_URL_ADULTCHECK, {}, pack, calls,
        {{"003", tellLackOfPortalPoints}, {"004", tellLackOfOperatorPoints}});
}

void RequestSendBillingAge(int age, const ProductInfo& pack, CheckCalls calls) {
  check(kv_ConstVars::CASHSHOPHELPER_URL_SENDAGE, {{"age_type", std::to_string(age)}}, pack, calls,
        {{"003", tellLackOfPortalPoints}});
}

bool exceedsCashLimit(const ProductInfo& pack) {
  // The sum is taken in 64 bits, because two large int values could overflow: 2,000,000,000 +
  // 500,000,000 does not fit in 32 bits. Reaching the maximum exactly is allowed.
  return std::int64_t(kv_UserDB::UserStatusModel().Cash()) + packSize(pack) > kv_ConstVars::CASHSHOPHELPER_CASH_MAX;
}

int StartPurchase(const ProductInfo& pack) {
  // The limit comes first, before the store is opened and the player can pay. An empty store
  // number stops the second test early, so it is never passed on.
  if (exceedsCashLimit(pack)) return ERROR_MAX_CASH;
  if (pack.market_product_No.empty() || !ANEHelper::IAB_PurchaseItem(pack.market_product_No))
    return ERROR_PURCHASE_START_ERROR;
  // Started only once the payment has opened, and not ended here: the code that handles the
  // payment's end must call one of the functions that end the indicator.
  qd_LoadingBarHelper::StartSemiLoading();
  return ERROR_NONE;
}

const std::string& BillingSessionKey() { return state->sessionKey; }
void setBillingSessionKey(std::string key) { state->sessionKey = std::move(key); }

void ReqestGetPyxPoint(kv_Call<const std::string&> onSuccess, kv_Call<> onFailure) {
  constexpr double PATIENCE_MS = 5000;
  // The two handlers of the request hold the timer and so keep it alive. Its own handler does not
  // hold it, which would be a cycle that never frees it.
  const auto patience = std::make_shared<platform::Timer>(PATIENCE_MS, 1);
  // Running out does not cancel the request. A later answer still reaches the handlers below, so
  // onSuccess can follow onFailure, and callers have to be ready for that.
  patience->onTimer = {state.get(), [onFailure] {
                         qd_LoadingBarHelper::EndSemiLoading();
                         kv_DialogCloser::tell("", localText(TID_NO_ANSWER), localText(TID::BTN_OK));
                         onFailure();
                       }};
  const auto answered = [=](const kv_WebAnswer& answer) {
    // Stopped before the callback, so that an answer in time is not followed by the popup about a
    // missing one.
    patience->stop();
    answer.succeeded() ? onSuccess(answer.payload()["point"].decoded()) : onFailure();
  };
  const auto failed = [=](const std::string&) {
    patience->stop();
    onFailure();
  };
  const Web::Loader loader = waiting(answered, failed);
  qd_URLLoaderHelper::TryToRequest(Web::BillingRequestURL() + "/user/get_point", loader.complete, loader.ioError, {},
                                   {{"Gsk", qd_LoginHelper::GameSessionKey()}});
  patience->start();
}

// --- The book ---

void Request_CrystalCount(kv_Call<const std::string&, const std::string&> on_complete, BookError on_error) {
  const auto answered = [on_complete = std::move(on_complete)](const kv_WebValue& balances) {
    on_complete(balances["paid_cash_cnt"].text(), balances["free_cash_cnt"].text());
  };
  askBook("Request_CrystalCount", kv_ConstVars::CASHSHOPHELPER_URL_CRYSTALCOUNT, {}, answered, on_error);
}

void Request_HistoryPurchase(std::int64_t timeLiniItem, kv_Call<const kv_WebValue&> on_complete, BookError on_error) {
  askBook("Request_HistoryPurchase", kv_ConstVars::CASHSHOPHELPER_URL_HISTORY_PURCHASE, pageAfter(timeLiniItem),
          on_complete, on_error);
}

void Request_HistoryExpired(std::int64_t timeLiniItem, kv_Call<const kv_WebValue&> on_complete, BookError on_error) {
  askBook("Request_HistoryExpired", kv_ConstVars::CASHSHOPHELPER_URL_HISTORY_EXPIRED, pageAfter(timeLiniItem),
          on_complete, on_error);
}

void repeatRefresh() {
  // The mark is not cleared on sending, only by onRefreshed. Repeated calls thus go on asking
  // until an answer has been taken, and do nothing after that.
  if (state->isBalanceOld) kv_NetworkUtil::PhysicalSocket().Send(CPacket_REFRESH_CASH_REQ{});
}

void onRefreshed() { state->isBalanceOld = false; }

// --- These end the indicator ---

void RefreshVudezeDurozud() {
  qd_LoadingBarHelper::EndSemiLoading();
  // Has to be set before the next line, as repeatRefresh sends nothing while the balance counts as
  // current.
  state->isBalanceOld = true;
  repeatRefresh();
}

void ShowPurchaseStartErrorPopup() {
  qd_LoadingBarHelper::EndSemiLoading();
  kv_DialogCloser::tell("", localText(TID::BILLINGSTORE_PURCHASE_ERROR), localText(TID::BTN_OK));
}

void ShowLackOfPyxPointPopup(const std::string& pyxPoint) {
  qd_LoadingBarHelper::EndSemiLoading();
  const std::string message = fmt::format("{}\n{} {} {}", localText(TID_FEW_PORTAL_POINTS), localText(TID_PORTAL_HAVE),
                                          pyxPoint, localText(TID_PORTAL_POINTS));
  PopupHelper::OpenPopupStype1InputString("", message, TID_BUY_POINTS, TID::BTN_CANCEL, false,
                                          [] { platform::openUrl(kv_ConstVars::PYX_URL_POINT_CHARGE); });
}

}  // namespace qd_CashShopHelper
