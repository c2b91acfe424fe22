/*
 * Fills a popup with two currency balances and two tabs of billing history. On opening it asks for
 * the balances, and their answer sets off the first page of the paid history; later pages are
 * asked for when the list is scrolled to its end. A page request carries the id of the last row
 * received, and the rows that come are appended to one vector, which goes to the list as a whole.
 * Opening, closing and changing the tab each raise the visit number, which voids page answers and
 * failures still on their way.
 */
#include "game/shop/history_screen.h"

#include <algorithm>
#include <charconv>

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "game/fillers/platform_name.h"
#include "game/scenes/panel.h"
#include "game/shop/cash_shop_helper.h"
#include "protocol/web_answer.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"

using namespace qd_UIDataSettingHelper;
using Tile = kv_TileBillingHisyory;

namespace {

constexpr std::uint32_t TID_NOT_TOLD = 7690020;

// In full, which a real could not hold; 0 for what is no id.
std::int64_t idIn(const std::string& text) {
  // from_chars leaves this 0 alone when no number can be read or the number overflows.
  std::int64_t id = 0;
  std::from_chars(text.data(), text.data() + text.size(), id);
  return id;
}

std::string balanceText(const std::string& balance) {
  const double MOST = kv_ConstVars::MAX_VUDEZEDUROZUD;
  // The clamp precedes the cast, because converting a double outside the range of int is
  // undefined.
  return GetNumberStringByComma(int(std::clamp(kv_FiniteOrZero(kv_LeadingNumber(balance)), 0.0, MOST)));
}

}  // namespace

BillingHistory_UI::BillingHistory_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void BillingHistory_UI::InitializedCall() {
  onClick("btn_close", [this] { close(); });
  for (const char* const tab : {"btn_paid", "btn_expire"}) m_tabs.add(*this, &FindCustomId_Safety(tab), nullptr);
  m_tabs.onTap = {this, [this](int history) { show(history); }};
  bind("list_history", m_list);
  m_list->setItemRendererClass<Tile>();
  on("list_history", kv_EventType_UIEvent::SCROLL_ON_END, [this] { requestPage(); });
  const Panel panel = this;
  panel.text("label_device_type_paid", platformName());
  panel.text("label_device_type_free", platformName());
}

void BillingHistory_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  empty(Tile::STATE_LIST_PAID);
  // The player may have looked into the other history meanwhile, whose first page comes by itself.
  const auto showFirstPage = answer<>([this] { requestPage(); });
  const auto balances = [this, showFirstPage](const std::string& paid, const std::string& free) {
    const Panel panel = this;
    panel.text("label_crystal_value_paid", balanceText(paid));
    panel.text("label_crystal_value_free", balanceText(free));
    showFirstPage();
  };
  // Set after empty(), which clears it. Until the balances are in, a scroll to the end asks for
  // nothing; showFirstPage then clears the flag just before it calls requestPage().
  m_isAsking = true;
  qd_CashShopHelper::Request_CrystalCount({this, balances}, failure());
}

void BillingHistory_UI::DeActivedCall() {
  ++m_visit;
  Popup_UI::DeActivedCall();
}

void BillingHistory_UI::show(int history) {
  empty(history);
  requestPage();
}

void BillingHistory_UI::empty(int history) {
  // An answer for the old rows must neither land in the new history nor clear the flag of a newer
  // request.
  ++m_visit;
  m_isAsking = m_bHistoryLastest = false;
  m_nTimeLineItem = 0;
  m_dbHistory.clear();
  m_list->DataProvider().removeAll();
  m_list->scrollToIndex(0);
  m_tabs.show(history);
}

void BillingHistory_UI::requestPage() {
  // The exchange raises the flag and returns its old value, so a second scroll to the end during a
  // request stops here.
  if (m_bHistoryLastest || std::exchange(m_isAsking, true)) return;
  const auto request = m_tabs.shown() == Tile::STATE_LIST_PAID ? qd_CashShopHelper::Request_HistoryPurchase
                                                               : qd_CashShopHelper::Request_HistoryExpired;
  request(m_nTimeLineItem, answer<const kv_WebValue&>([this](const kv_WebValue& rows) { addPage(rows.items()); }),
          failure());
}

void BillingHistory_UI::addPage(const std::vector<kv_WebValue>& rows) {
  for (const kv_WebValue& row : rows) {
    m_dbHistory.emplace_back().Read(row);
    m_dbHistory.back().m_state = m_tabs.shown();
  }
  const char* const key = m_tabs.shown() == Tile::STATE_LIST_PAID ? "CA_HIST_DBID64" : "CA_DBID64";
  // Read() keeps only one of the two keys, so the id is taken from the raw row. An empty page
  // gives 0, which ends the paging.
  const std::int64_t last = rows.empty() ? 0 : idIn(rows.back()[key].text());
  // After a row without an id the next page would be the first one again.
  m_bHistoryLastest = last == 0 || std::ssize(rows) < kv_ConstVars::CASHSHOPHELPER_HISTORY_COUNT;
  m_nTimeLineItem = last;
  if (!rows.empty()) m_list->DataProvider().Set(m_dbHistory);
}

template <class... Args, class F>
kv_Call<Args...> BillingHistory_UI::answer(F function) {
  // The visit is copied when the request is made: one sent on visit 3 and answered on visit 4
  // returns before it touches m_isAsking.
  return {this, [=, this, visit = m_visit](Args... args) {
            if (visit != m_visit) return;
            m_isAsking = false;
            function(args...);
          }};
}

// Being an answer() too, it frees m_isAsking, and the next scroll to the end asks for the same
// page again.
kv_Call<const std::string&> BillingHistory_UI::failure() {
  return answer<const std::string&>([](const std::string& reason) {
    kv_DialogCloser::tell("", reason.empty() ? localText(TID_NOT_TOLD) : reason, localText(kv_ConstTIDs::BTN_OK));
  });
}
