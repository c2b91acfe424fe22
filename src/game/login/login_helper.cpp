/*
 * Runs the checks that go before the launcher and holds the values of the login session. The
 * checks answer later through callbacks, and the masking check leaves its result in the shared
 * state. SetInitialLoginState picks the first login state; after that, other login code moves it
 * on with setLoginState, and the header's inline questions are answered from it.
 */
#include "game/login/login_helper.h"

#include "base/capabilities_helper.h"
#include "base/stage_helper.h"
#include "data/constants/const_vars.h"
#include "engine/core_config.h"
#include "game/login/maintenance_helper.h"
#include "game/login/web_login.h"
#include "objects/client_state.h"
#include "platform/network.h"
#include "platform/trace.h"
#include "protocol/web_request_helper.h"

namespace qd_LoginHelper {
namespace {

struct State {
  int loginState = LOGINSTATE_NONE;
  // An empty session key means that no PYX login is under way: PyxLogInFlow tests just that.
  std::string gameSessionKey, uniqueId;
  bool hasUserInfo = false, isMasking = false;
};
State& state = kv_ClientState<State>();

}  // namespace

void reset() {
  endPortalLogin();
  qd_MaintenanceHelper::reset();
}

// --- Before the launcher ---

void CheckNetworkConnection(const kv_Call<bool>& callBack) {
  platform::checkReachable(kv_CoreConfig::INST->reachability_url(), callBack);
}

// Any answer with a code completes, whatever the code: "000" turns masking on, and "001" would
// turn it off and still call `onComplete`. The flag is written first, so `onComplete` may already
// ask IsContentsMasking.
void RequestContentsMasking(const kv_Call<>& onComplete, const kv_Call<const std::string&>& onError) {
  const auto answered = [=](const std::string& answer) {
    const auto code = qd_WebRequestHelper::codeOf(answer);
    // Without a code the flag keeps its former value.
    if (!code) return onError(kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR);
    state.isMasking = code == "000";
    onComplete();
  };
  qd_WebRequestHelper* const web = qd_WebRequestHelper::INST;
  web->RequestToAPI(kv_ConstVars::LOGINHELPER_API_APP_MASKING,
                    {{"platform", std::to_string(qd_CapabilitiesHelper::platformType())},
                     {"version", qd_CapabilitiesHelper::GetAppVersion()}},
                    {{web, answered}, [onError](const platform::IoError& error) { onError(error.text); }});
}

bool IsContentsMasking() { return state.isMasking; }

void MoveStore(bool appExit) {
  // Returns before the exit below, so `appExit` has no effect here.
  if (qd_CapabilitiesHelper::IsIOS()) return void(platform::openUrl(kv_ConstVars::LOGINHELPER_URL_APPLE_STORE));
  if (qd_CapabilitiesHelper::IsAndroid()) platform::openUrl(kv_ConstVars::LOGINHELPER_URL_GOOGLE_STORE);
  // Reached on Android after the page is opened, and on other platforms without any page.
  if (appExit) qd_Helper::exit();
}

// --- The way of signing in ---

void SetInitialLoginState() {
  // With both logins switched off the state stays as it was. A phone starts unselected, because
  // the player chooses there. On a PC the operator wins: with both switched on, the state becomes
  // LOGINSTATE_NUV_PC.
  const bool byOperator = kv_CoreConfig::INST->use_nuv_login();
  if (!byOperator && !kv_CoreConfig::INST->use_pyx_login()) return;
  if (qd_CapabilitiesHelper::IsMobile()) setLoginState(LOGINSTATE_UNSELECTED_SMARTDEVICE);
  else if (qd_CapabilitiesHelper::platformType() == kv_PlatformType::PC)
    setLoginState(byOperator ? LOGINSTATE_NUV_PC : LOGINSTATE_PYX_PC);
}

int LoginState() { return state.loginState; }

void setLoginState(int loginState) {
  // The check only traces. The value is stored either way, so the caller has to pass a
  // kv_LoginState.
  if (loginState < LOGINSTATE_NONE || loginState > LOGINSTATE_NUV_LOGINSKIP) platform::trace("LoginState is wrong");
  state.loginState = loginState;
}

// --- The session's values ---

const std::string& GameSessionKey() { return state.gameSessionKey; }
void setGameSessionKey(std::string key) { state.gameSessionKey = std::move(key); }

const std::string& UniqueId() { return state.uniqueId; }
void setUniqueId(std::string id) { state.uniqueId = std::move(id); }

bool isLoginUserInfoRecvSucess() { return state.hasUserInfo; }
void setLoginUserInfoRecvSucess(bool received) { state.hasUserInfo = received; }

}  // namespace qd_LoginHelper
