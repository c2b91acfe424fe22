/*
 * Logs the player in on the portal's page in an external browser and takes over the session that
 * comes back. RequestLoginPYX starts it: a phone opens the page and waits with a PhoneReturn for
 * an address in our scheme, while a PC only listens for the browser's arguments. A phone's
 * successful return goes on to the gates of qd_MaintenanceHelper, or, for a guest, ends in a
 * message. Both ways stop listening through endPortalLogin.
 */
#include <nlohmann/json.hpp>

#include "base/capabilities_helper.h"
#include "base/maths/numbers.h"
#include "base/text/base64.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/login/login_helper.h"
#include "game/login/login_popups.h"
#include "game/login/maintenance_helper.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "platform/network.h"
#include "platform/system/browser_invocation.h"
#include "protocol/web_answer.h"
#include "protocol/web_request_helper.h"

namespace qd_LoginHelper {
namespace {

using Web = qd_WebRequestHelper;
using Arguments = std::vector<std::string>;

// Lives from the opening of the portal's page to its successful return. Any page or application can send an address
// with our scheme, so nobody listens at other times.
class PhoneReturn final : public kv_IBase {
 public:
  PhoneReturn() {
    platform::application().add<&PhoneReturn::OnInvokeMobile>(platform::INVOKE, this);
    platform::application().add<&PhoneReturn::onBackFromBrowser>(platform::ACTIVATE, this);
  }

  // Set at each opening and used up by the first return to the foreground, so later activations do
  // not end a waiting display that belongs to something else.
  bool isInBrowser = false;

 private:
  void OnInvokeMobile(const Arguments& arguments);
  // The return may still follow, so the wait goes on.
  void onBackFromBrowser() {
    if (std::exchange(isInBrowser, false)) qd_LoadingBarHelper::EndSemiLoading();
  }
};

struct State {
  kv_Ref<PhoneReturn> awaited;
  bool isFirstLogIn = false;
};
State& state = *new State;

const std::string& failureText() { return kv_TextL10N::INST().Get(kv_ConstTIDs::LOGINHELPER_INVOKEPC_ARGUMENTS_ERROR); }

// --- Phones ---

std::string EncodingToJSON(const platform::HttpFields& pairs) {
  nlohmann::ordered_json object;
  for (const auto& [name, value] : pairs) object[name] = value;
  return object.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

// The portal expects the state text as it is, with its "+", "/" and "=".
bool OpenExternalWebBrowser(const std::string& platformName) {
  platform::HttpFields pairs{{"platform", platformName}};
  // A guest's session key goes along, marked as a link, so the request differs from a plain login.
  if (hasGuestAccount()) pairs.insert(pairs.end(), {{"gsk", GameSessionKey()}, {"type", "pyx_link"}});
  return platform::openUrl(Web::PyxLoginPageURL() + kv_ConstVars::LOGINHELPER_API_LOGIN_PYX +
                           kv_ConstVars::LOGINHELPER_CLIENT_ID + Web::ClientId() +
                           "&state=" + Base64::encode(EncodingToJSON(pairs)));
}

// The variable "payload" of a query. It is Base64, so a "+" in it is no blank.
std::string ParsingParam(std::string_view query) {
  // The added "&" lets one search find the variable in first place too, yet not a name that merely
  // ends in "payload". From "payload=QUI%3D&x=1" it cuts out QUI%3D, which decodes to QUI=.
  const std::string form = std::string("&").append(query), lead = "&payload=";
  const auto found = form.find(lead);
  if (found == form.npos) return "";
  const auto begin = found + lead.size();
  return Web::DeCodeURL(form.substr(begin, form.find_first_of("&#", begin) - begin));
}

// Text that is not Base64 raises no error here; it gives a value without a code, and
// OnInvokeMobile stops at its test for "000".
kv_WebValue DecodingParamValue(const std::string& encoded) {
  return kv_WebValue(Web::unescape(Base64::decode(encoded).value_or("")));
}

// A value that is missing or empty leaves the stored one untouched, and so does a channel type of
// 0.
void storePresentValues(const kv_WebValue& payload) {
  const auto present = [&](const std::string& name) { return payload[name].isPresent() ? payload[name].text() : ""; };
  if (auto key = present(kv_ConstVars::LOGINHELPER_PARAM_LOGIN_SKIP_KEY); !key.empty()) setLoginSkipKey(key);
  if (int type = kv_LeadingInt(present(kv_ConstVars::LOGINHELPER_PARAM_CHANNEL_TYPE))) setChannelType(type);
  if (auto key = present(kv_ConstVars::LOGINHELPER_PARAM_GAME_SESSION_KEY); !key.empty()) setGameSessionKey(key);
  if (auto id = present(kv_ConstVars::LOGINHELPER_PARAM_UNIQUE_ID); !id.empty()) setUniqueId(id);
}

void PhoneReturn::OnInvokeMobile(const Arguments& arguments) {
  const std::string& scheme = kv_ConstVars::LOGINHELPER_SCHEME_URL;
  if (arguments.empty() || !arguments[0].starts_with(scheme)) return;
  // endPortalLogin drops state.awaited, which may be the last other reference, while this method
  // is still running.
  const kv_Ref<PhoneReturn> self(this);
  // Asked before the new values are stored, so it tells what the player was until now.
  state.isFirstLogIn = !hasGuestAccount();
  const kv_WebValue answer = DecodingParamValue(ParsingParam(arguments[0].substr(scheme.size())));
  // A refusal keeps state.awaited, so a later return from the same page can still succeed.
  if (answer[kv_ConstVars::LOGINHELPER_PARAM_CODE].text() != "000") return qd_LoadingBarHelper::EndSemiLoading();

  endPortalLogin();
  storePresentValues(answer["payload"]);
  if (state.isFirstLogIn) return qd_MaintenanceHelper::RequestMaintenance();
  setLoginState(LOGINSTATE_PYX_SMARTDEVICE);  // in a guest's state only a guest can reconnect
  endLoadingOverlays();
  PopupHelper::OpenPopupStype1InputString("", answer[kv_ConstVars::LOGINHELPER_PARAM_MESSAGE].text(),
                                          kv_ConstTIDs::BTN_OK_02);
}

// Without a browser the player can still choose another way, or play on as a guest.
void openPortalPage() {
  // A second opening reuses the listener; two of them would both handle the same return.
  if (!state.awaited) state.awaited = kv_Make<PhoneReturn>();
  state.awaited->isInBrowser = true;
  if (OpenExternalWebBrowser(qd_CapabilitiesHelper::platformTypeString())) return;
  endPortalLogin();
  endLoadingOverlays();
  PopupHelper::OpenPopupStype1InputString("", failureText());
}

// --- PCs ---

void SetPyxPcSession(const std::string& gameKey, int channelType, const std::string& uniqueId) {
  endPortalLogin();
  setGameSessionKey(gameKey);
  setChannelTypeUnsaved(channelType);
  setUniqueId(uniqueId);
}

// Expects the session key, the channel number and the unique id in this order; further arguments
// are ignored.
void OnInvokePC(const Arguments& arguments) {
  if (arguments.size() < 3) return loginDeadEnd("Login Error", failureText(), "Exit");
  SetPyxPcSession(arguments[0], kv_ToInt(kv_TextNumber(arguments[1])), arguments[2]);
}

}  // namespace

void RequestLoginPYX() {
  // Any platform that is neither mobile nor PC does nothing here.
  if (qd_CapabilitiesHelper::IsMobile()) openPortalPage();
  else if (qd_CapabilitiesHelper::platformType() == kv_PlatformType::PC) platform::setBrowserInvokeListener(OnInvokePC);
}

// Set by a phone's return alone, and false until the first one.
bool isFirstLogIn() { return state.isFirstLogIn; }

// Clears both kinds of listener, so callers need not know which platform started the login.
void endPortalLogin() {
  platform::setBrowserInvokeListener(nullptr);
  state.awaited = nullptr;
}

}  // namespace qd_LoginHelper
