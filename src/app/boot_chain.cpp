/*
 * Leads from the logos to the launcher. The logos and the remote configuration run side by side,
 * and both ends come to _loadedRemoteConfigAfter(), which lets the start through once. It then
 * makes the web helpers and the launcher and checks the connection, the application's version and
 * the content masking, in that order. Each check gets the next step as a callback and calls it
 * only on success; otherwise a popup offers another try, the store or the exit.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/code_tessel.h"
#include "app/launcher/launcher.h"
#include "base/capabilities_helper.h"
#include "base/events/event_helper.h"
#include "base/stage_helper.h"
#include "base/text/json.h"
#include "data/constants/const_vars.h"
#include "engine/core_config.h"
#include "engine/vars.h"
#include "files/url_loader_helper.h"
#include "game/login/ane_helper.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/startup/launcher_popup.h"
#include "game/scenes/startup/logo_helper.h"
#include "game/shop/ane_billing.h"
#include "game/shop/cash_shop_helper.h"
#include "game/shop/pack_purchase.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "protocol/web_request_helper.h"

// From the first logo to the launcher. There is no engine and no content yet, so all texts are the built-in ones.

namespace {

// Empty unless the answer is an object that has such a text.
std::string textIn(const nlohmann::json& answer, const char* name) {
  // On JSON that is no object find() gives end(), so an answer of another shape ends as an empty
  // text.
  const auto found = answer.find(name);
  return found != answer.end() && found->is_string() ? found->get<std::string>() : "";
}

void goOn(const kv_Call<>& next) { qd_EventHelper::DispatchEvent(0, next); }

}  // namespace

// --- The logos and the configuration, which end in either order ---

void code_tessel::playLogos() {
  atEnd(qd_LogoHelper::reset), atEnd(qd_LoadingBarHelper::reset);
  // The first call is for the end of the logos, the second starts the configuration.
  qd_LogoHelper::Play({this, [this] { _loadedRemoteConfigAfter(); }}, {this, [this] { loadConfig(); }});
}

void code_tessel::loadConfig() {
  create<kv_CoreConfig>();
  kv_CoreConfig::INST->add<&code_tessel::_loadedRemoteConfigAfter>(kv_CoreConfig::COMPLETE_REMOTE_CONFIG, this);
  kv_CoreConfig::INST->add<&code_tessel::_errorConfig>(kv_CoreConfig::ERROR_REMOTE_CONFIG, this);
}

void code_tessel::_errorConfig() {
  if (qd_LogoHelper::isPlaying()) return;  // their end comes back here
  showExitPopup(kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR, kv_ConstVars::LAUNCHER_APPLICATION_CONFIRM);
}

// If the configuration ends first, its event stops at the first line, and the logos' end later
// finds the result in the flags. If the logos end first, neither flag is set yet, and the event
// does the work.
void code_tessel::_loadedRemoteConfigAfter() {
  if (qd_LogoHelper::isPlaying()) return;
  if (kv_CoreConfig::INST->is_failed_remote_config()) return _errorConfig();
  // The exchange comes last, so the flag is set only by the call that goes through. Another call
  // stops here and makes nothing twice.
  if (!kv_CoreConfig::INST->is_loaded_remote_config() || std::exchange(_is_rconfig_process, true)) return;

  create<qd_WebRequestHelper>();
  atEnd(qd_LoginHelper::reset), atEnd(NUVHelper::reset), atEnd(qd_DunnetHelper::reset);
  atEnd(qd_CashShopHelper::reset), atEnd(PackPurchase::reset);
  ANEHelper::Initialize(), atEnd(ANEHelper::reset), atEnd(ANEHelper::resetBilling);
  InitDebug();
  // Made now but added to the stage only after the checks. Its callback is what starts the engine.
  m_launcher = kv_Make<kv_Launcher>(GetOrignalViewPort(), kv_Call<>{this, [this] { StartUp(); }});
  // The launcher is disposed of this way even if a check fails and it never reaches the stage.
  atEnd([this] { kv_SafeDispose(m_launcher.get()); });

  // Put together from the last step backwards, since each call holds a copy of the one after it.
  const kv_Call<> showLauncher{this, [this] { addChild(m_launcher); }};
  const kv_Call<> checkMasking{this, [=, this] { _checkContentsMasking(showLauncher); }};
  _checkNetworkConnection({this, [=, this] { _checkAppVersion(checkMasking); }});
  loadedRemoteConfigAfterCall();
}

// --- The three checks ---

void code_tessel::_checkNetworkConnection(const kv_Call<>& callBack) {
  // Trying again keeps the same callback, so the chain goes on as if the first attempt had
  // succeeded.
  const kv_Call<> again{this, [=, this] { _checkNetworkConnection(callBack); }};
  qd_LoginHelper::CheckNetworkConnection({this, [=, this](bool isAvailable) {
                                            isAvailable ? goOn(callBack)
                                                        : addChild(kv_MakeNetworkPopup(GetOrignalViewPort(), again));
                                          }});
}

void code_tessel::_checkAppVersion(const kv_Call<>& callBack) {
  // For a request that failed as such; an answer that refuses the version goes to onAppVersion().
  const auto onError = [this](const platform::IoError& error) {
    showExitPopup(error.text + ' ' + std::to_string(error.id), kv_ConstVars::LOGINHELPER_ERROR_BUTTON_TEXT);
  };
  qd_URLLoaderHelper::TryToRequest(kv_CoreConfig::INST->api_request() + kv_ConstVars::LOGINHELPER_API_APP_VERSION,
                                   {this, [=, this](const std::string& text) { onAppVersion(text, callBack); }},
                                   {this, onError},
                                   {{"platform", std::to_string(qd_CapabilitiesHelper::platformType())},
                                    {"version", qd_CapabilitiesHelper::GetAppVersion()}});
}

void code_tessel::onAppVersion(const std::string& text, const kv_Call<>& callBack) {
  const nlohmann::json answer = kv_ParseJson(text);
  // A code that is absent or is not a text reads as empty and is refused at the end: {"code": 0}
  // does not count as "000".
  const std::string code = textIn(answer, "code"), message = textIn(answer, "message");
  if (code == "000") return goOn(callBack);
  // The callback is dropped here, so the start does not go on behind this popup.
  if (code == "003")
    return showPopup(kv_ConstVars::LOGINHELPER_MOVE_STORE_POPUP_TEXT, kv_ConstVars::LOGINHELPER_MOVE_STORE_BUTTON_TEXT,
                     [] { qd_LoginHelper::MoveStore(true); });
  // The server's own message goes before the built-in one.
  showExitPopup(message.empty() ? kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR : message,
                kv_ConstVars::LOGINHELPER_ERROR_BUTTON_TEXT);
}

void code_tessel::_checkContentsMasking(const kv_Call<>& callBack) {
  qd_LoginHelper::RequestContentsMasking(
      {this, [=] { goOn(callBack); }},
      {this, [this](const std::string& text) { showExitPopup(text, kv_ConstVars::LOGINHELPER_ERROR_BUTTON_TEXT); }});
}

// --- The screen ---

void code_tessel::showPopup(const std::string& text, const std::string& button, kv_Call<> action) {
  // Buttons and actions are lists that run in parallel, with one entry each here.
  addChild(kv_Make<kv_LauncherPopup>(GetOrignalViewPort(), text, std::vector{button}, std::vector{std::move(action)}));
}

void code_tessel::showExitPopup(const std::string& text, const std::string& button) {
  showPopup(text, button, [] { qd_Helper::exit(); });
}

// The design screen grows in one direction until it has the screen's aspect ratio.
kv_Rectangle code_tessel::GetOrignalViewPort() const {
  // More than a getter: each call also sets the three kv_Vars, which StartUp() divides by.
  kv_Rectangle screen;
  qd_EtcHelper::GetScreenViewPort(*qd_Helper::stage(), screen);
  // With a design of 1000 x 500, a screen of ratio 2.5 gives 1250 x 500, as int(1000 / 2.5) is
  // below 500. A ratio of 1.5 gives 1000 x 666, as int(1.5 * 500) is below 1000.
  const double ratio = screen.width / screen.height;
  kv_Vars::DefaultFitScreenWidth =
      std::max(kv_Vars::NO_SCALE_SCREEN_WIDTH, int(ratio * kv_Vars::NO_SCALE_SCREEN_HEIGHT));
  kv_Vars::DefaultFitScreenHeight =
      std::max(kv_Vars::NO_SCALE_SCREEN_HEIGHT, int(kv_Vars::NO_SCALE_SCREEN_WIDTH / ratio));
  kv_Vars::DefaultAspectRatio = ratio;
  return screen;
}
