/*
 * Asks the web API about maintenance, a ban and the terms in turn; each answer's handler either
 * sends the next request or stops the login with a message. The way through is RequestMaintenance,
 * onMaintenance, checkBan, checkTerms and finish, with sendConsent between the last two when the
 * player must agree first. What follows the gates waits in the one shared endCallback, so a second
 * run takes the place of the first. The login state is read anew at several gates, and changing it
 * midway changes the route.
 */
#include "game/login/maintenance_helper.h"

#include "base/capabilities_helper.h"
#include "base/stage_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "files/url_loader_helper.h"
#include "game/login/login_helper.h"
#include "game/login/login_popups.h"
#include "game/login/nuv_helper.h"
#include "game/login/server_login.h"
#include "game/login/steps/step_expired_services.h"
#include "game/login/steps/step_prepare_login.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/policy_tab.h"
#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_view_helper.h"
#include "platform/trace.h"
#include "protocol/web_answer.h"
#include "protocol/web_request_helper.h"
#include "ui/popups/popup_manager.h"

using qd_UIDataSettingHelper::localText;

namespace qd_MaintenanceHelper {
namespace {

using qd_LoginHelper::LoginState;
using Web = qd_WebRequestHelper;

// Allocated once and not deleted, so the reference holds even while static objects are destroyed
// at exit.
kv_Call<>& endCallback = *new kv_Call<>;

bool isLinking() { return LoginState() == LOGINSTATE_NUV_IDLINK_FLOW; }

void tellError(const platform::IoError& error) { loginDeadEnd(error.text); }

// Handlers are plain function pointers, so a lambda passed here cannot capture anything. Without
// an onError of its own, a failed transfer ends the login through tellError.
void request(const std::string& path, void (*onAnswer)(const kv_WebAnswer&),
             void (*onError)(const platform::IoError&) = tellError) {
  qd_URLLoaderHelper::TryToRequest(
      Web::APIRequestURL() + path, {Web::INST, [=](const std::string& body) { onAnswer(kv_WebAnswer(body)); }},
      {Web::INST, onError}, {{"platform_type", qd_CapabilitiesHelper::platformTypeString()}},
      {{"Gsk", qd_LoginHelper::GameSessionKey()}});
}

// The steps, from the last to the first.

void finish() {
  // The range test relies on the order of the LOGINSTATE values: where a new state is placed among
  // them decides whether it gets a server list or goes straight to the callback.
  if (LoginState() < LOGINSTATE_PYX_PC || LoginState() > LOGINSTATE_NUV_SMARTDEVICE)
    return _EndMaintenanceEndFunctionCall();
  kv_EngineINST->Leave(kv_EngineINST->FindFromClass<Step_Prepare_Login>());
  qd_LoginHelper::RequestServerList({Web::INST, qd_LoginHelper::ON_SERVERLIST_OK},
                                    {Web::INST, qd_LoginHelper::ON_SERVERLIST_FAIL});
}

// --- Terms ---

void sendConsent() {
  qd_LoadingBarHelper::StartSemiLoading();
  request(kv_ConstVars::USEAGREEMENTCHECK, [](const kv_WebAnswer&) { finish(); });
}

// An unreadable answer stops the login, while a readable one without success lets the player
// through. The three page addresses are stored before consent is looked at, so they are set even
// when nobody has to agree.
void onTerms(const kv_WebAnswer& answer) {
  if (!answer.isReadable()) return loginDeadEnd(answer);
  if (!answer.succeeded()) return finish();
  const kv_WebValue terms = answer.payload();
  const std::string page = ItemrendererPolicyTab::OptionETC_UseAgreeMentPageUrl = terms["USE"].decoded();
  ItemrendererPolicyTab::OptionETC_EcommerceWebPageUrl = terms["RIGHT"].decoded();
  ItemrendererPolicyTab::OptionETC_PayMentPageUrl = terms["PAY"].decoded();
  // Only an explicit "N" leads to the consent page; any other value counts as agreed. The
  // operator's PC login and a guest's link pass in either case.
  if (terms["USE_CHECK_YN"].decoded() != "N" || LoginState() == LOGINSTATE_NUV_PC || isLinking()) return finish();
  if (page.empty()) return loginDeadEnd(answer);         // nobody can agree to that
  if (Step_RestoreDisconnecting::failAttempt()) return;  // the page would lie under it: the next start shows it
  qd_LoadingBarHelper::EndSemiLoading();
  WebViewHelper::LoadUrlViewWebPage(page, {Web::INST, sendConsent}, Step_WebView::USEAGREEMENTCHECK_MODE,
                                    localText(kv_ConstTIDs::USE_AGREEMENMT));
}

void checkTerms() {
  // The flag is read before it is cleared, so a fresh link skips this EndLoading for one pass
  // only.
  if (!NUVHelper::isGuesetNuvLink()) qd_LoadingBarHelper::EndLoading();
  NUVHelper::setGuesetNuvLink(false);
  request(kv_ConstVars::STATUS, onTerms, [](const platform::IoError& error) {
    platform::trace("_requestUseAgreement error : " + error.text);
    tellError(error);
  });
}

// --- Ban ---

void onBan(const kv_WebAnswer& answer) {
  if (!answer.succeeded()) return loginDeadEnd(answer);
  // Success alone is no ban: it is the payload that marks one, and its message is what the player
  // reads.
  if (!answer.payload().isPresent()) return checkTerms();
  if (Step_RestoreDisconnecting::failAttempt()) return;
  endLoadingOverlays();
  PopupHelper::OpenPopup_CancelButtonBindWebView(answer.payload()["message"].decoded(), WebViewHelper::BBS, true);
}

void checkBan() { isLinking() ? checkTerms() : request(kv_ConstVars::BANCHECK, onBan); }

// --- Maintenance ---

void tellMaintenance(const kv_WebValue& status) {
  if (Step_RestoreDisconnecting::failAttempt()) return;  // no popup can be clicked under it
  std::string notice = status["CONTENTS"].decoded();
  // Unless DISP_YN is "N", the end time gets a line of its own above the notice: "18:00" and
  // "Patch" become "18:00\nPatch".
  if (status["DISP_YN"].decoded() != "N") notice = status["MAINTE_END_DT"].decoded() + '\n' + notice;
  const kv_Call<> exit = [] { qd_Helper::exit(); };
  endLoadingOverlays();
  const auto popup = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::COMMONPOPUP_RES_02,
      {.data = {notice}, .buttonNames = {localText(kv_ConstTIDs::CONFIRM_MAINTENANCE)}, .buttonHandlers = {exit}});
  markAsLastPopup(popup.get());
}

void onMaintenance(const kv_WebAnswer& answer) {
  // A readable answer without success reports no maintenance. An unreadable one goes on to the
  // payload test.
  if (answer.isReadable() && !answer.succeeded()) return checkBan();
  const kv_WebValue status = answer.payload();
  if (!status.isPresent()) return loginDeadEnd(answer);
  qd_LoadingBarHelper::EndLoading();
  // The end of the service outranks maintenance: from EExpireService upwards, IS_MAINTEANCE is not
  // even read. Below it, anything but "N" there counts as maintenance.
  if (const int type = status["service_type"].integer(); type >= Step_ExpiredServices::EExpireService) {
    qd_LoadingBarHelper::EndSemiLoading();
    Step_ExpiredServices::Open(type, status["service_msg"].decoded(), status["service_url"].decoded());
    Step_RestoreDisconnecting::TerminateRestoreDisconnecting(0);
  } else if (status["IS_MAINTEANCE"].decoded() == "N") {
    checkBan();
  } else {
    tellMaintenance(status);
  }
}

}  // namespace

void RequestMaintenance(kv_Call<> evtMaintenanceEndEvt) {
  endCallback = std::move(evtMaintenanceEndEvt);
  awaitLogin();
  request(kv_ConstVars::MAINTENANCE, onMaintenance);
}

// The callback is taken out before it runs, so it runs once at most, and one that calls
// RequestMaintenance again does not have its new callback wiped afterwards.
void _EndMaintenanceEndFunctionCall() { std::exchange(endCallback, nullptr)(); }

void reset() { endCallback = nullptr; }

}  // namespace qd_MaintenanceHelper
