/*
 * Leads from the start button to stored session keys, and from there to the maintenance check.
 * Change_LoginState picks the route by the login state; on a phone, startOnSmartDevice then looks
 * at the channel and the saved key. The guest's and the saved key's requests are answered later
 * through callbacks: a good answer is stored before RequestMaintenance runs, others end in
 * tellRefusal, tellError or the portal's login. GuestLogin and LoginSkip call awaitLogin before
 * they send anything.
 */
#include "game/login/web_login.h"

#include "base/capabilities_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "game/login/login_helper.h"
#include "game/login/login_popups.h"
#include "game/login/maintenance_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/steps/step_prepare_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "protocol/web_answer.h"
#include "protocol/web_request_helper.h"

using qd_UIDataSettingHelper::localText;

namespace qd_LoginHelper {
namespace {

using Web = qd_WebRequestHelper;

const std::string& failureText() { return localText(kv_ConstTIDs::LOGINHELPER_INVOKEPC_ARGUMENTS_ERROR); }

bool isOnSmartDevice() {
  return LoginState() == LOGINSTATE_UNSELECTED_SMARTDEVICE || LoginState() == LOGINSTATE_PYX_SMARTDEVICE ||
         LoginState() == LOGINSTATE_NUV_SMARTDEVICE;
}

// Whatever is stored replaces a guest's key, which is the whole account.
bool hasKeys(const kv_WebAnswer& answer) {
  return !answer.payload()["login_skip_key"].text().empty() && !answer.payload()["game_session_key"].text().empty();
}

void storeKeys(const kv_WebValue& payload) {
  setLoginSkipKey(payload["login_skip_key"].text());
  setGameSessionKey(payload["game_session_key"].text());
  // A channel_type of 0 leaves the channel as it is.
  if (const int channel = payload["channel_type"].integer()) setChannelType(channel);
}

void tellRefusal(const kv_WebAnswer& answer) {
  const std::string code = answer.code();
  // Codes that refusesAccount claims get no popup from here.
  if (refusesAccount(code)) return;
  if (code == "001") loginDeadEnd(failureText());
  else if (code == "940") loginDeadEnd("", localText(kv_ConstTIDs::PREPARE_LOGIN_ERROR02), "Exit");
  else loginDeadEnd(answer);
}

void tellError(const platform::IoError& error) { loginDeadEnd(error.text); }

void onGuestAnswer(const std::string& body) {
  const kv_WebAnswer answer(body);
  // A success that lacks one of the two keys is treated like a refusal, so that half an account is
  // not stored.
  if (!answer.succeeded() || !hasKeys(answer)) return tellRefusal(answer);
  storeKeys(answer.payload());
  qd_MaintenanceHelper::RequestMaintenance();
}

void onSkipAnswer(const kv_WebAnswer& answer) {
  if (answer.succeeded()) {
    storeSkippedLogin(answer);
    // RequestLoginSkip has already run DeleteLoginSkipKey when this refusal arrives, so a portal
    // player signs in afresh instead of trying the same key again. Other channels get the popup
    // for "001".
    qd_MaintenanceHelper::RequestMaintenance();
  } else if (answer.code() == "001" && ChannelType() == kv_LoginChannelType::PYX) {
    qd_LoadingBarHelper::EndLoading();
    RequestLoginPYX();
  } else {
    tellRefusal(answer);
  }
}

// The portal's skip leaves the login scene running: if its key has expired, the player comes back there.
void startOnSmartDevice() {
  const int channel = ChannelType();
  if (channel == kv_LoginChannelType::PYX && HasLoginSkipKey()) {
    setLoginState(LOGINSTATE_PYX_SMARTDEVICE);
    return LoginSkip();
  }
  // The running scene goes here, before any of the three ways below is taken, so code after this
  // line must not rely on it.
  kv_EngineINST->LeaveRunning();
  if (hasGuestAccount()) return LoginSkip();
  if (channel == kv_LoginChannelType::NUV && IsNuvLoggedIn()) {
    setLoginState(LOGINSTATE_NUV_LOGINSKIP);
    return NUVHelper::InitNuv();
  }
  kv_EngineINST->Enter(kv_Make<Step_Prepare_Login>());
}

}  // namespace

// --- The start button ---

void Change_LoginState(const kv_Call<>& tryLoginFunction) {
  if (isOnSmartDevice()) return startOnSmartDevice();
  if (LoginState() == LOGINSTATE_PYX_PC) return qd_MaintenanceHelper::RequestMaintenance();
  if (LoginState() != LOGINSTATE_NUV_PC) return tryLoginFunction();
  kv_EngineINST->LeaveRunning();
  NUVHelper::RequestNUVLoginCheck_C2QAVWEB();
}

void SetStepPrepareLoginSelectUI(Step_Prepare_Login& scene) {
  if (LoginState() == LOGINSTATE_PYX_PC) scene.PYXLogin();
  else if (isOnSmartDevice()) scene.PrepareLoginUI();
}

// --- Guests ---

bool hasGuestAccount() { return IsGuestLogin() && HasLoginSkipKey(); }

void GuestLogin() {
  // Runs even for a guest who has an account, so that a late return from the portal cannot
  // interfere with the choice just made.
  endPortalLogin();
  if (hasGuestAccount()) return;
  setChannelType(kv_LoginChannelType::GUEST);
  awaitLogin();
  RequestGuestLogin({Web::INST, onGuestAnswer}, {Web::INST, tellError});
}

void RequestGuestLogin(kv_Call<std::string&> onComplete, kv_Call<const platform::IoError&> onError) {
  Web::INST->RequestToAPI(kv_ConstVars::LOGINHELPER_API_LOGIN_GUEST,
                          {{"platform", qd_CapabilitiesHelper::platformTypeString()}},
                          {std::move(onComplete), std::move(onError)});
}

// --- The saved key ---

void LoginSkip() {
  awaitLogin();
  RequestLoginSkip(onSkipAnswer, tellError);
}

// The lambdas copy both callbacks, since the answer comes after this function has returned. The
// key is deleted before either callback runs, so they already see the state without it. A "000"
// that lacks a key goes to onError, but leaves the saved key in place, because the server has not
// refused it. A readable refusal such as "940" goes to onComplete, which therefore has to check
// succeeded() itself.
void RequestLoginSkip(kv_Call<const kv_WebAnswer&> onComplete, kv_Call<const platform::IoError&> onError) {
  const auto answered = [=](const std::string& body) {
    const kv_WebAnswer answer(body);
    if (!answer.succeeded()) DeleteLoginSkipKey();
    if (!answer.isReadable() || (answer.succeeded() && !hasKeys(answer))) onError({.text = failureText()});
    else onComplete(answer);
  };
  const auto failed = [=](const platform::IoError& error) {
    DeleteLoginSkipKey();
    onError(error);
  };
  Web::INST->RequestToAPI(
      kv_ConstVars::LOGINHELPER_API_LOGIN_SKIP,
      {{"platform", qd_CapabilitiesHelper::platformTypeString()}, {"login_skip_key", LoginSkipKey()}},
      {{Web::INST, answered}, {Web::INST, failed}});
}

// Expects an answer that RequestLoginSkip has let through as a success; the keys are not checked
// again, and empty ones would overwrite what is stored.
void storeSkippedLogin(const kv_WebAnswer& answer) {
  storeKeys(answer.payload());
  setUniqueId(answer.payload()["unique_id"].text());
}

}  // namespace qd_LoginHelper
