// NUVHelper's dialogue with the operator's login kit: each status that the kit reports leads to its next call, until a
// flow ends in success, cancel or failure.

#include "base/capabilities_helper.h"
#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "engine/core_engine.h"
#include "game/login/invitation.h"
#include "game/login/login_helper.h"
#include "game/login/login_popups.h"
#include "game/login/nuv_credential.h"
#include "game/login/nuv_helper.h"
#include "game/login/steps/step_login.h"
#include "game/login/steps/step_prepare_login.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "platform/system/phone_services.h"
#include "platform/trace.h"
#include "protocol/web_answer.h"
#include "protocol/web_request_helper.h"
#include "ui/ui_mgr.h"

namespace NUVHelper {
namespace {

using Text = const std::string&;
using qd_CapabilitiesHelper::IsAndroid;

// An error code that does not fail the flow: onAndroidUserId answers it with the profile
// registration.
constexpr std::string_view NEED_PROFILE = "2000";

// Raises the three events, and hears the kit.
class Listener final : public platform::Notifier {
 public:
  void onAndroidStatus(Text level, Text code);
  void onIOSStatus(Text level, Text code);

  std::string prevLevelType;  // the kits repeat themselves: a second status of a level is ignored
};
kv_Ref<Listener>& listener = *new kv_Ref(kv_Make<Listener>());

platform::OperatorLogin& kit() { return *platform::phone().operatorLogin; }
std::string credentialUrl() { return qd_WebRequestHelper::APIRequestURL() + "/auth/get_nuv_credential"; }
Text loginFailedText() { return kv_TextL10N::INST().Get(TID_LOGIN_FAILED); }

// For the cases where a stored login is not to be used: an ordinary start, a link with a login
// already stored, and tokens that were refused.
void logInAnew() {
  kit().logOut();
  kit().showLoginPage();
}

// --- The ends of a flow ---

// The start button has left the login scene for the skip, or an invitation the server: behind a popup there is nothing
// to go back to.
bool isStranded() {
  // An invitation is enough by itself. The skip strands the player only if no scene is running and
  // no user info has arrived either.
  if (EtcHelper::ReConnectInvite()) return true;
  return qd_LoginHelper::LoginState() == LOGINSTATE_NUV_LOGINSKIP && !kv_EngineINST->Running() &&
         !qd_LoginHelper::isLoginUserInfoRecvSucess();
}

// Runs after takeCredential has sent the proof on, so the loading screen started here covers the
// wait for the web API.
void succeed() {
  listener->dispatch(EVENT_LOGIN_SUCCESS);
  qd_LoadingBarHelper::EndSemiLoading();
  qd_LoadingBarHelper::StartLoading();
  // Only this way out frees the place for the next running scene.
  if (dynamic_cast<Step_Login*>(kv_EngineINST->Running())) kv_EngineINST->LeaveRunning();
  kv_EngineINST->Leave(kv_EngineINST->FindFromClass<Step_Prepare_Login>());
}

void cancel() {
  listener->dispatch(EVENT_LOGIN_CANCEL);
  qd_LoadingBarHelper::EndSemiLoading();
  // A cancel shows nothing as a rule. The dead end appears only if failAttempt has not taken the
  // matter over and the player is stranded.
  if (!Step_RestoreDisconnecting::failAttempt() && isStranded()) loginDeadEnd(loginFailedText());
}

// What fail does after its popup. LogInAnew also passes over the isStranded test, because the
// login page gives the player a way on.
enum class Then { Stop, LogInAnew };

// The stored login is deleted before the event goes out, so those who hear EVENT_LOGIN_FAIL find
// it gone already. The text joins level and message: "showError" and "Login failed" become
// "showError::Login failed".
void fail(Text level, Text message = "", Then then = Then::Stop) {
  qd_LoginHelper::DeleteLoginInfo();
  qd_LoginHelper::DeleteIsNuvLoggedInFlag();
  listener->dispatch(EVENT_LOGIN_FAIL);
  const std::string text = level + "::" + message;
  if (then == Then::Stop && isStranded()) return loginDeadEnd(text);
  PopupHelper::OpenPopupStype1InputString("", text, kv_ConstTIDs::BTN_OK);
  qd_LoadingBarHelper::EndSemiLoading();
  if (then == Then::LogInAnew) logInAnew();
}

// Hands a good credential on to the web API. Any other fails the flow, an unknown code with `codeLead` before it.
bool takeCredential(Text level, const kv_WebValue& body, Text codeLead) {
  const auto credential = NuvCredential::read(body.text());
  // The comma runs fail, which returns nothing, and then yields false for the caller.
  if (!credential) return fail(level, loginFailedText()), false;
  // Code "001" gets the general login text. Another one is shown with its lead: on Android "002"
  // at level getKestId reads "getKestId::Error code 002".
  if (credential->code != "000")
    return fail(level, credential->code == "001" ? loginFailedText() : codeLead + credential->code), false;
  // Both requests below read the stored proof, so it must be set before them. It also moves a skip
  // to the ordinary login state but leaves a link's state alone, which the next line depends on.
  SetNUVLogInInfo(credential->viewerId, credential->oneTimeToken);
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_IDLINK_FLOW) RequestGuestToNuvIDLink();
  else RequestNUVLoginCheck_C2QAVWEB();
  return true;
}

// --- Android ---

bool isFailure(Text result) { return result == "Failure" || result == "ApiFailure"; }

// Only these two errors are worth a refresh of the token. Any other ApiFailure of
// publishIntSession fails the flow in actOnAndroid.
bool hasSessionExpired(const kv_WebValue& status) {
  const std::string error = status["errorId"].text();
  return status["result"].text() == "ApiFailure" && (error == "E210009" || error == "E210013");
}

// Two pages report here, and requestType tells the profile registration from the login. After
// either, success has the kit publish its session, which carries the flow on. For the login page,
// any result but success is a cancel, provided there is no error_code.
void onPageClosed(const kv_WebValue& status) {
  const std::string result = status["result"].text();
  if (status["requestType"].text() == "RegisterProfile") {
    if (result == "Success") kit().publishSession();
    else if (result == "Cancel") cancel();
  } else if (!status["detail"]["error_code"].isPresent()) {
    result == "Success" ? kit().publishSession() : cancel();
  }
}

void onAndroidUserId(Text level, const kv_WebValue& status) {
  const kv_WebValue error = status["detail"]["error_code"];
  const std::string result = status["result"].text();
  // This test has to come first: the code is an error_code too, and the next branch would fail the
  // flow over it.
  if (error.text() == NEED_PROFILE) kit().showProfileRegistration();
  else if (error.isPresent() || result == "KestIdValidityError") fail(level);
  else if (result == "Success" && takeCredential(level, status["detail"]["callback"]["body"], "Error code ")) succeed();
}

// A login without a hitch passes activityResult, publishIntSession and getKestId, and each branch
// makes the kit call that brings the next. A status that is no JSON object fails the flow whatever
// its level, and a level not named here is passed over.
void actOnAndroid(Text level, const kv_WebValue& status) {
  const std::string result = status["result"].text();
  if (!status.isObject()) fail(level);
  else if (level == "activityResult") onPageClosed(status);
  else if (level == "publishIntSession" && result == "Success") kit().fetchUserId(credentialUrl());
  else if (level == "publishIntSession" && isFailure(result)) fail(level);
  else if (level == "getKestId") onAndroidUserId(level, status);
  else if (level == "expandAccessToken") kit().publishSession();
  else if (level == "refreshToken") isFailure(result) ? logInAnew() : kit().publishSession();
}

void Listener::onAndroidStatus(Text level, Text code) {
  const kv_WebValue status(code);
  // Statuses dropped here are not remembered, so an UnknownRequestCode does not block a later
  // status of the same level.
  if (status["requestType"].text() == "UnknownRequestCode" || level == prevLevelType) return;
  if (level == "publishIntSession" && hasSessionExpired(status)) return kit().refreshToken();  // it will come again
  actOnAndroid(level, status);
  prevLevelType = level;
}

// --- iOS ---

bool wentWell(const kv_WebValue& status) { return status["eventType"].text() == "EventSuccess"; }

// On iOS the credential lies under "result" and success is told by eventType, whereas Android
// keeps it under "detail" and "callback". From there both share takeCredential.
bool takeIOSCredential(Text level, const kv_WebValue& status, Text codeLead) {
  if (!wentWell(status)) return fail(level, "result.Failure"), false;
  return takeCredential(level, status["result"]["body"], codeLead);
}

const char* reasonOfIdError(const kv_WebValue& error) {
  if (!error.isPresent()) return "showKestError::result error msg is null";
  return error.text() == "Callback_response_failure" ? "showKestError::Callback error occured"
                                                     : "showKestError::Error occured";
}

// The last two conditions do work of their own: takeIOSCredential sends the proof or fails the
// flow. As their levels differ, a failure in one cannot set off the other. A dispLoginPage that
// went well matches no branch, and the flow waits for the next status.
void actOnIOS(Text level, const kv_WebValue& status) {
  if (!status.isObject()) fail(level);
  else if (level == "checkCookie" && wentWell(status)) kit().checkAccessToken();
  else if ((level == "dispLoginPage" && !wentWell(status)) || level == "dispLoginDialog") cancel();
  else if (level == "showAccessToken") kit().getSessionId();
  else if (level == "getSessionId") kit().fetchUserId("");
  else if (level == "checkAccessToken") kit().refreshToken();
  else if (level == "showError") fail(level, "Login skip failed. Please retry", Then::LogInAnew);
  else if (level == "refreshToken") fail(level, "Login failed. Please retry", Then::LogInAnew);
  else if (level == "showKestError") fail(level, reasonOfIdError(status["error"]));
  else if (level == "Callback_response_failure") fail(level, "::Callback error occured");
  else if (level == "getKestId" && takeIOSCredential(level, status, "result code : ")) succeed();
  else if (level == "showKestId" && takeIOSCredential(level, status, "Error - result code : "))
    kit().showUserRegistration();
}

void Listener::onIOSStatus(Text level, Text code) {
  const bool isRepeated = level == prevLevelType;
  // showAccessToken is let through even when repeated or empty, because an empty code has a
  // meaning there: no token. Other levels with an empty code are dropped and not remembered.
  if (level != "showAccessToken" && (isRepeated || code.empty())) return;
  if (!code.empty()) actOnIOS(level, kv_WebValue(code));
  else if (isRepeated) logInAnew();  // twice without a token: the stored one is of no use
  else kit().checkAccessToken();
  prevLevelType = level;
}

// --- The start of a flow ---

void prepare() {
  // The listener is added before the kit is initialized, so a status raised during that call is
  // heard too.
  if (IsAndroid()) kit().add<&Listener::onAndroidStatus>(platform::OperatorLogin::STATUS, listener.get());
  else kit().add<&Listener::onIOSStatus>(platform::OperatorLogin::STATUS, listener.get());
  NUVInitialize(qd_CapabilitiesHelper::platformType());
}

// With nothing stored on Android, the skip turns into an ordinary login. A stored login is
// refreshed if the kit can do so, otherwise its session is published as it is.
void skipLogin() {
  if (!IsAndroid()) kit().checkAccessToken();
  else if (!kit().isLoginStored()) kit().showLoginPage();
  else if (kit().canRefreshToken()) kit().refreshToken();
  else kit().publishSession();
}

}  // namespace

platform::Notifier& Dispatcher() { return *listener; }
// The new listener is in place before the old one is disposed, so Dispatcher() refers to a living
// object throughout. Whoever listened on the old one has to subscribe again.
void reset() { std::exchange(listener, kv_Make<Listener>())->dispose(); }
void createExtension() { kit().create(); }

// The kit gets a bare list, nine values for Android and twelve for iOS, so position alone tells
// them apart and the order must not change. The configuration must exist by now. iOS receives the
// credential address here, Android with fetchUserId.
void NUVInitialize(int smartDeviceOSType) {
  const auto setting = [](const char* name) { return kv_CoreConfig::INST->operator_setting(name); };
  std::vector<std::string> values;
  if (smartDeviceOSType == kv_PlatformType::Android)
    values = {
        setting("android_client_id"), setting("android_client_secret"), REDIRECT_URL,      "prod",
        setting("consumer_key"),      setting("consumer_secret"),       setting("app_id"), /*development mode*/ "",
        setting("signature_key_name")};
  else if (smartDeviceOSType == kv_PlatformType::iOS)
    values = {setting("ios_client_id"),
              setting("ios_client_secret"),
              REDIRECT_URL,
              "NUVOpenAuthURLTypeProduction",
              "NUVOpenAuthDomainTypeGeneral",
              "NUVKestIdModeTypeService",
              "NUVKestIdDomainTypeGeneral",
              credentialUrl(),
              setting("consumer_key"),
              setting("consumer_secret"),
              setting("app_id"),
              setting("signature_key_name")};
  else return;
  if (!kit().initialize(values)) platform::trace("The operator's login kit has refused its settings");
}

void InitNuv() {
  // Otherwise a new flow could lose its first status: an Android login cancelled at
  // activityResult, then started again, would have its next activityResult ignored as a repeat.
  listener->prevLevelType.clear();
  const int state = qd_LoginHelper::LoginState();
  const bool skips = state == LOGINSTATE_NUV_LOGINSKIP, links = state == LOGINSTATE_NUV_IDLINK_FLOW;
  if (!qd_CapabilitiesHelper::IsMobile() || !(skips || links || state == LOGINSTATE_NUV_SMARTDEVICE)) return;
  prepare();
  if (skips) skipLogin();
  else if (links && IsAndroid() && !kit().isLoginStored()) kit().showLoginPage();
  else logInAnew();
}

void Nuv_LoinSkipFlow() {
  // Must come before InitNuv, which picks the flow by this state.
  qd_LoginHelper::setLoginState(LOGINSTATE_NUV_LOGINSKIP);
  InitNuv();
}

void Nuv_Id_LinkFlow() {
  qd_LoginHelper::setLoginState(LOGINSTATE_NUV_IDLINK_FLOW);
  InitNuv();
  if (kv_UIMgr::INST) kv_UIMgr::INST->ckey_deActive(UIFileCID::OptionSetting);
}

}  // namespace NUVHelper
