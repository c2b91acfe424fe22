/*
 * Takes one purchase of a currency pack through its questions, checks and payment, where each step
 * calls the next or passes it on as the callback of a popup or request. The purchase lives in the
 * single reference current, which begin() replaces and end() clears. awaited() raises m_isAwaiting
 * for a request and its answer lowers it; in between begin() turns new taps away. A phone ends in
 * the platform's store, a PC in a refreshed balance and a message.
 */
#include "game/shop/pack_purchase.h"

#include <fmt/format.h>

#include "base/capabilities_helper.h"
#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/fillers/platform_name.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "game/shop/ane_billing.h"

using qd_UIDataSettingHelper::localText;

using namespace qd_CashShopHelper;
using TID = kv_ConstTIDs;

namespace {

constexpr std::uint32_t TID_DONE = 7120742;
constexpr std::uint32_t TID_PAY_OPERATOR = 7120738, TID_OPERATOR_POINTS = 7120740, TID_OPERATOR_HAVE = 7120741;
constexpr std::uint32_t TID_PAY_PORTAL = 7120907, TID_PORTAL_POINTS = 7120909, TID_PORTAL_HAVE = 7120910;

struct AgeTexts {
  std::uint32_t question, yes, no;
};
AgeTexts textsOf(int bracket) {
  switch (bracket) {
    case BILLING_AGE_20:
      return {TID::TILESTONECHARGE_POPUP_AGE01_01, TID::TILESTONECHARGE_POPUP_AGE01_02,
              TID::TILESTONECHARGE_POPUP_AGE01_03};
    case BILLING_AGE_16_19:
      return {TID::TILESTONECHARGE_POPUP_AGE02_01, TID::TILESTONECHARGE_POPUP_AGE02_02,
              TID::TILESTONECHARGE_POPUP_AGE02_03};
    // The youngest bracket has no case of its own and lands here, as would any unknown value.
    default:
      return {TID::TILESTONECHARGE_POPUP_AGE03_01, TID::TILESTONECHARGE_POPUP_AGE03_02,
              TID::TILESTONECHARGE_POPUP_AGE03_03};
  }
}

// Allocated and not freed, so that no destructor runs for it at program exit, when other statics
// may be gone already.
kv_Ref<PackPurchase>& current = *new kv_Ref<PackPurchase>;

void tellCashLimit() { InfoPopup().open(kv_ConstVars::TILESTONECHARGE_RES_CASHMAX); }

}  // namespace

void PackPurchase::begin(const ProductInfo& pack) {
  if ((current && current->m_isAwaiting) || ANEHelper::isPaying()) return;
  // Otherwise the old popup would stay on screen with buttons for a purchase that has been
  // replaced.
  if (current) current->m_question.close();
  current = kv_Make<PackPurchase>(pack);
  // The first step runs only once current is set, because it may lead to end(), which clears it.
  qd_LoginHelper::LoginState() == LOGINSTATE_NUV_PC ? current->askOperatorPoints() : current->confirmPlatform();
}

void PackPurchase::reset() { current = nullptr; }

// --- Before money moves ---

void PackPurchase::askOperatorPoints() {
  qd_LoadingBarHelper::StartSemiLoading();
  const auto answered = [this](bool hasBalance) {
    qd_LoadingBarHelper::EndSemiLoading();
    hasBalance ? confirmPlatform() : end();
  };
  // Each callback takes a copy of answered, a local that is gone when the reply comes. Either
  // reply ends the loading begun above.
  NUVHelper::ReqestGetNUVPoint(awaited<>([=] { answered(true); }), awaited<>([=] { answered(false); }));
}

void PackPurchase::confirmPlatform() {
  ask(
      kv_TextL10N::INST().GetFormat(TID::BILLINGSTORE_PLATFORM_POPUP_DESC, platformName()), TID::CONFIRM_BUY,
      [this] { checkLimit(); }, TID::CONFIRM_CANCEL);
}

// Stands before any request that could charge. Over the limit the purchase simply stops; it awaits
// nothing, so the next tap can replace it.
void PackPurchase::checkLimit() { exceedsCashLimit(m_pack) ? tellCashLimit() : confirmPoints(); }

void PackPurchase::confirmPoints() {
  const auto confirm = [this](const std::string& question) {
    ask(
        question, TID::BTN_OK, [this] { suggestLoginOnPc(); }, TID::BTN_CANCEL);
  };
  // Whoever pays with points sees the balance in the question. The operator's was asked for in the
  // first step and is read at once, while the portal's has to be requested here.
  switch (qd_LoginHelper::LoginState()) {
    case LOGINSTATE_NUV_PC:
      return confirm(fmt::format("{}\n{} {} {}", localText(TID_PAY_OPERATOR), localText(TID_OPERATOR_HAVE),
                                 NUVHelper::CARRY_NUV_POINT(), localText(TID_OPERATOR_POINTS)));
    case LOGINSTATE_PYX_PC:
      return ReqestGetPyxPoint(
          awaited<const std::string&>([=](const std::string& balance) {
            confirm(fmt::format("{}\n{}{} {} {}", localText(TID_PAY_PORTAL), localText(TID_PORTAL_POINTS),
                                localText(TID_PORTAL_HAVE), kv_LeadingInt(balance), localText(TID_PORTAL_POINTS)));
          }),
          awaited<>([] { end(); }));
    default:
      return suggestLoginOnPc();
  }
}

// There the next answer may be the charge.
void PackPurchase::suggestLoginOnPc() {
  // On a phone the login is suggested later, in pay(), right before the store opens.
  qd_CapabilitiesHelper::IsMobile() ? checkAge() : suggestLogin([this] { checkAge(); });
}

void PackPurchase::suggestLogin(kv_Call<> next) {
  // next is called here only if no suggestion was opened; otherwise the suggestion has been given
  // it.
  if (!qd_LoginHelper::OpenSuggestLogin({this, next})) next();
}

// --- The checks ---

void PackPurchase::checkAge() {
  // A yes goes straight to pay(); only a no leads to the question of age.
  RequestAdultCheck(m_pack, onChecked([this] { askForAge(); }));
}

void PackPurchase::askForAge() {
  m_question = {};
  const auto chosen = [this](int bracket) { return m_question.closing({this, [=, this] { confirmAge(bracket); }}); };
  // One handler for each age bracket, and a last one that closes the popup without a choice.
  m_question.watch(kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::TILESTONECHARGE_RES_POLICY,
      {.handlers = {chosen(BILLING_AGE_20), chosen(BILLING_AGE_16_19), chosen(BILLING_AGE_15), m_question.closing()}}));
}

void PackPurchase::confirmAge(int bracket) {
  const auto tellAgeLimit = [] {
    kv_DialogCloser::tell("", localText(TID::TILESTONECHARGE_PURCHARGE_LIMIT_01),
                          localText(TID::TILESTONECHARGE_PURCHARGE_LIMIT_02));
  };
  // The reference keeps the returned temporary alive to the end of the method.
  const AgeTexts& texts = textsOf(bracket);
  ask(
      localText(texts.question), texts.yes,
      [=, this] { RequestSendBillingAge(bracket, m_pack, onChecked(tellAgeLimit)); }, texts.no,
      kv_ConstVars::COMMONPOPUP_RES_02);
}

// Gives one request its three outcomes, of which a yes leads to pay() and a no to the caller's
// step. A failure on a PC also refreshes the balance, because the request may have been the
// charge.
CheckCalls PackPurchase::onChecked(kv_Call<> no) {
  return {.answered = awaited<bool>([=, this](bool yes) { yes ? pay() : no(); }),
          .refused = awaited<>([] { end(); }),
          .failed = awaited<>([] {
            if (!qd_CapabilitiesHelper::IsMobile()) RefreshVudezeDurozud();
            ShowPurchaseStartErrorPopup();
          })};
}

// --- The payment ---

// On a PC the answer that has led here was the charge.
void PackPurchase::pay() {
  if (qd_CapabilitiesHelper::IsMobile()) return suggestLogin([this] { payInStore(); });
  RefreshVudezeDurozud();
  PopupHelper::OpenPopupStype1InputString("", localText(TID_DONE));
}

void PackPurchase::payInStore() {
  // Other results are not reported here. While the store is busy, begin() is held off by
  // isPaying() and not by m_isAwaiting.
  const int error = StartPurchase(m_pack);
  if (error == ERROR_MAX_CASH) tellCashLimit();
  if (error == ERROR_PURCHASE_START_ERROR) ShowPurchaseStartErrorPopup();
}

// --- Waiting and asking ---

void PackPurchase::end() { current = nullptr; }

template <class... Args, class F>
kv_Call<Args...> PackPurchase::awaited(F then) {
  // Raised as soon as the callback is made, so make one only for a request that is sent at once; a
  // callback left unused would block further purchases.
  m_isAwaiting = true;
  return {this, [=, this](Args... args) {
            // Lowered before then runs, since then may send the next request and raise it again,
            // or call end(), after which no member may be touched.
            m_isAwaiting = false;
            then(args...);
          }};
}

void PackPurchase::ask(const std::string& question, std::uint32_t yes, kv_Call<> onYes, std::uint32_t no,
                       std::string_view content) {
  m_question = {};
  m_question.watch(kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, content,
      {.data = {question},
       .buttonNames = {localText(no), localText(yes)},
       .buttonHandlers = {m_question.closing(), m_question.closing({this, std::move(onYes)})}}));
}
