/*
 * Logs the player in to the social service and carries keyed requests there and back. A login runs
 * from RequestLoginCheck through Prepare, which brings a prepared key, to logIn, whose answer
 * turns that key into the common key in takeSessionKey. After that RequestWithKey has the fields
 * sealed and sent, and answer() sorts the reply into success, failure, dropped or an expired
 * session. Expired requests gather in waiting until one new login lets them go out a second time.
 * The keys and flags live in session() and may change meanwhile, so a pending request keeps copies
 * of the keys it was sent with.
 */
#include "game/social/dunnet/dunnet_helper.h"

#include <nlohmann/json.hpp>
#include <utility>
#include <vector>

#include "base/capabilities_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "game/login/login_helper.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/social/dunnet/crypto_helper.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_channel.h"
#include "game/social/dunnet/dunnet_link.h"
#include "game/social/net_cafe_helper.h"
#include "platform/cipher.h"
#include "platform/trace.h"
#include "protocol/web_request_helper.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

namespace qd_DunnetHelper {

namespace {

using Web = qd_WebRequestHelper;

constexpr int HTTP_MAINTENANCE = 291;
constexpr std::uint32_t TID_MAINTENANCE = 7120607, TID_OK = 7110038;
constexpr const char *PREPARATION = "/crypt/commonkey/https?", *REAUTHENTICATION = "/account/reauth?";

struct Request {
  std::string api;
  nlohmann::json params;
  Reply reply;
  // isRepeated lets a request renew the session once; if it expires again, it fails.
  bool usesLoadingUI, isRepeated = false;
};

// Requests whose session had expired, while the player is logged in again.
std::vector<Request>& waiting = *new std::vector<Request>;

// --- On the way ---

// One of the three is called.
struct Answered {
  kv_Call<const std::string&> complete;
  kv_Call<> failed, dropped;
  kv_Call<> inMaintenance;  // before the dialog
  bool isSkipDialog;
};

void enterMaintenance(const std::string& path, const Answered& answered) {
  // Ended here because a request dropped for maintenance does not pass through answer(), which
  // ends the loading otherwise.
  qd_LoadingBarHelper::EndSemiLoading();
  answered.inMaintenance();
  if (!answered.isSkipDialog) ShowDunnetMaintenanceDialog();
  platform::trace("[dunnet maintenance] {} {}", HTTP_MAINTENANCE, path);
}

void send(const std::string& path, const Web::Form& form, const Answered& answered) {
  // The status has to be told before the text or the error, since both look at the flag it sets.
  const auto onStatus = [=](int status) {
    session().IsMaintenance = status == HTTP_MAINTENANCE;
    if (session().IsMaintenance) enterMaintenance(path, answered);
  };
  const auto onText = [=](const std::string& text) {
    if (session().IsMaintenance) answered.dropped();
    else answered.complete(text);
  };
  const auto onError = [=](const platform::IoError&) {
    if (session().IsMaintenance) return answered.dropped();
    platform::trace("[dunnet] no answer: " + path);
    answered.failed();
  };
  session().IsMaintenance = false;  // the answer tells anew
  Web::INST->RequestToDunnet(path, form, {onText, onError, onStatus});
}

// Each answer that says anything has one.
bool hasResult(const std::string& path, const kv_WebValue& answer) {
  const std::string result = answer["result"].text();
  if (result.empty()) return false;
  platform::trace("[dunnet] {} {} {}", path, result, answer["detail"].text());
  return true;
}

bool isSuccess(const kv_WebValue& answer) {
  return answer["code"].integer() == kv_ConstVars::DUNNETHELPER_RESPONSE_CODE_SUCCESS;
}

void takeText(std::string& target, const kv_WebValue& value) {
  if (value.isPresent()) target = value.text();
}

// --- The session ---

bool takeKeys(const kv_WebValue& answer) {
  std::string key = qd_CryptoHelper::URLSafeBase64Decode(answer["common_key"].text());
  // Nothing of the session is touched until the answer is a success with a usable key. The key
  // stays in preparedKey, so requests under the present commonKey go on until the login succeeds.
  if (!isSuccess(answer) || !platform::isCipherKey(key)) return false;
  takeText(session().sessionKey_TempForAuth, answer["temp_key"]);
  session().preparedKey = std::move(key);
  return session().isPrepared = true;
}

void takeLogin(const kv_WebValue& answer) {
  Session& present = session();
  takeText(present.PlayerUniqueId, answer["unique_id"]);
  takeText(present.PlayerNickName, answer["nickname"]);
  if (answer["key"].isPresent()) takeSessionKey(answer["key"].text());
  takeText(present.pyxKey, answer["pyx_key"]);
  takeText(present.PlayerWelcomeMessage, answer["message"]);
  if (answer["key"].isPresent() && NetCafeHelper::StartTime().empty()) NetCafeHelper::RequestStart();
  // Set before the requests that follow, as IsReadyToRequest looks at it.
  present.IsLoggedIn = true;
  if (present.IsConnected) RequestAchievement_Flag_Sync(), RequestAchievement_Reward_Sync();
  else RequestConnectWithPyxOnJoin(present.PlayerUniqueId);
}

void logIn(const Outcome& outcome) {
  nlohmann::json fields = {{"pyx_key", session().pyxKey}, {"content_user_id", qd_LoginHelper::UniqueId()}};
  SetDefaultInfo(fields);
  const std::string& key = session().preparedKey;
  // key is a reference, but the lambda holds a copy, so the answer is read with the key it was
  // asked with even if Prepare has stored another since.
  const auto onText = [outcome, key](const std::string& text) {
    const auto clear = qd_CryptoHelper::DecryptResponseValue(key, text);
    if (!clear) return outcome.onFailed();
    const kv_WebValue answer(*clear);
    if (!hasResult(REAUTHENTICATION, answer) || !answer["code"].isPresent()) return outcome.onDropped();
    if (!isSuccess(answer)) return outcome.onFailed();
    takeLogin(answer);
    outcome.onSuccess();
  };
  send(REAUTHENTICATION,
       {{"temp_key", session().sessionKey_TempForAuth}, {"e", qd_CryptoHelper::EncryptRequestValue(key, fields)}},
       {onText, outcome.onFailed, outcome.onDropped, nullptr, outcome.isSkipDialog});
}

// --- Requests with a key ---

void send(const Request& request);

void sendWaiting(bool isLoggedIn) {
  // The list is emptied before the loop, since a request that is sent or failed here may put
  // another one in it.
  for (Request& request : std::exchange(waiting, {})) {
    request.isRepeated = true;
    isLoggedIn ? send(request) : request.reply.onFailed(kv_WebValue());
  }
}

// All wait for one login. Whoever asked with an older key finds the next one there already.
void renewSession(const Request& request, const std::string& expiredKey) {
  waiting.push_back(request);
  // The request is added first, so it goes out with the rest if the key has changed meanwhile. If
  // not, only the first starts a login: of three that expire together, the second and third find a
  // size of 2 and 3 and just wait.
  if (session().sessionKeyPYXCA != expiredKey) return sendWaiting(true);
  const auto fail = [] { sendWaiting(false); };
  if (waiting.size() == 1) RequestLoginCheck([] { sendWaiting(true); }, fail, true, fail);
}

void answer(const Request& request, const std::optional<std::string>& text, const std::string& sessionKey) {
  if (request.usesLoadingUI) qd_LoadingBarHelper::EndSemiLoading();
  if (!text) return request.reply.onFailed(kv_WebValue());
  const kv_WebValue answer(*text);
  if (!hasResult(request.api, answer)) return request.reply.onDropped();
  if (isSuccess(answer)) return request.reply.onSuccess(answer);
  if (answer["code"].integer() == kv_ConstVars::DUNNETHELPER_RESPONSE_CODE_SESSION_KEY_EXPIRED && !request.isRepeated)
    return renewSession(request, sessionKey);
  request.reply.onFailed(answer);
}

void leaveHub() {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::DunnetMenu)) NaviHandler::INSTANCE().OnUI_Root();
}

// Another login may change the keys before the answer comes.
void send(const Request& request) {
  Session& present = session();
  // The flag serves one request: that one goes out with the temporary key and the prepared one,
  // and the next uses the session's keys again.
  const bool logsIn = std::exchange(present.NUVLINKPYXREAUTH, false);
  const std::string key = logsIn ? present.preparedKey : present.commonKey, sessionKey = present.sessionKeyPYXCA;
  Web::Form form = {logsIn ? std::pair{"temp_key", present.sessionKey_TempForAuth} : std::pair{"key", sessionKey}};
  // Null parameters leave out the sealed part, while an empty object is sealed and sent.
  if (!request.params.is_null()) form.push_back({"e", qd_CryptoHelper::EncryptRequestValue(key, request.params)});
  const auto onText = [=](const std::string& text) {
    answer(request, qd_CryptoHelper::DecryptResponseValue(key, text), sessionKey);
  };
  const auto onError = [request] { answer(request, std::nullopt, ""); };
  send(request.api, form, {onText, onError, request.reply.onDropped, leaveHub, false});
}

bool IsReadyToRequest() {
  const Session& present = session();
  if (!present.isPrepared || present.IsMaintenance) return false;
  // Looks at the same flag as send() but leaves it set, so that the key checked is the one send()
  // will use.
  if ((present.NUVLINKPYXREAUTH ? present.sessionKey_TempForAuth : present.sessionKeyPYXCA).empty()) return false;
  const int state = qd_LoginHelper::LoginState();
  return present.IsLoggedIn || state == LOGINSTATE_NUV_PC || state == LOGINSTATE_NUV_SMARTDEVICE;
}

}  // namespace

void reset() {
  session() = {};
  caches() = {};
  // Waiting requests are let go without a call to their replies.
  waiting.clear();
  closeWebSocket();
  NetCafeHelper::reset();
}

void takeSessionKey(std::string key) {
  session().sessionKeyPYXCA = std::move(key);
  // The key stored by takeKeys comes into use together with the new session key. Both are set
  // before the device is registered, which sends the session key.
  session().commonKey = session().preparedKey;
  session().playerContentUserId = qd_LoginHelper::UniqueId();
  RequestWebSocket_DeviceRegist();  // an open channel still has the old one
}

void Prepare(Outcome outcome) {
  nlohmann::json fields;
  SetDefaultInfo(fields);
  Web::Form form;
  // dump() gives a string in quotes; reading it back through kv_WebValue takes them off, while a
  // number simply becomes its digits.
  for (const auto& [name, value] : fields.items()) form.push_back({name, kv_WebValue(value.dump()).text()});
  const auto onText = [outcome](const std::string& text) {
    // This answer brings the key, so it is not sealed but only encoded for web addresses.
    const kv_WebValue answer(Web::DeCodeURL(text));
    if (!answer.isObject()) return outcome.onFailed();
    if (!hasResult(PREPARATION, answer)) return outcome.onDropped();
    takeKeys(answer) ? outcome.onSuccess() : outcome.onFailed();
  };
  send(PREPARATION, form, {onText, outcome.onFailed, outcome.onDropped, nullptr, outcome.isSkipDialog});
}

void RequestCertificateWithPyxSessionKey(Outcome outcome) {
  Outcome preparation = outcome;
  // Only the success is replaced, so a failure or drop in either step reaches the caller the same
  // way.
  preparation.onSuccess = [outcome = std::move(outcome)] { logIn(outcome); };
  Prepare(std::move(preparation));
}

void RequestLoginCheck(Outcome outcome) {
  RequestCheckConnectedWithPYX([outcome] { RequestCertificateWithPyxSessionKey(outcome); }, outcome.onFailed,
                               outcome.onDropped);
}

void RequestWithKey(const std::string& api, const nlohmann::json& params, Reply reply, bool bUseLoadingUI) {
  if (standIn) return standIn(api, params, reply);
  // Checked before the loading starts, or a dropped request would leave it on.
  if (!IsReadyToRequest()) return reply.onDropped();
  if (bUseLoadingUI) qd_LoadingBarHelper::StartSemiLoading();
  send({api, params, std::move(reply), bUseLoadingUI});
}

Reply after(std::function<void(const kv_WebValue&)> take, Reply reply) {
  // The old handler is moved into the new one before onSuccess is assigned; take runs first, so
  // the caller sees its effects.
  reply.onSuccess = [take = std::move(take), next = std::move(reply.onSuccess)](const kv_WebValue& answer) {
    take(answer);
    next(answer);
  };
  return reply;
}

std::string EncryptRequestValue(const nlohmann::json& params) {
  return qd_CryptoHelper::EncryptRequestValue(session().commonKey, params);
}

std::optional<std::string> DecryptResponseValue(const std::string& text) {
  return qd_CryptoHelper::DecryptResponseValue(session().commonKey, text);
}

void SetDefaultInfo(nlohmann::json& target) {
  // A null target becomes an object at the first assignment; fields that are there already stay,
  // unless they have one of these names.
  target["device_id"] = kv_ConstVars::DUNNETHELPER_DEVICE_UUID_DUMMY;
  target["platform_id"] = GetPlatformType();
  target["content_id"] = kv_ConstVars::DUNNETHELPER_CONTENT_ID_DUMMY;
  target["server_version"] = kv_ConstVars::DUNNETHELPER_SERVER_VERSION_DUMMY;
  target["client_version"] = kv_ConstVars::DUNNETHELPER_CLIENT_VERSION_DUMMY;
}

int GetPlatformType() {
  switch (qd_CapabilitiesHelper::platformType()) {
    case kv_PlatformType::PC:
      return 1;
    case kv_PlatformType::Android:
      return 2;
    case kv_PlatformType::iOS:
      return 3;
    default:
      return 0;
  }
}

void ShowDunnetMaintenanceDialog() {
  static kv_Weak<kv_PopupWindow>& open = *new kv_Weak<kv_PopupWindow>;
  qd_LoadingBarHelper::EndSemiLoading();
  // Several requests may meet the maintenance at once; the weak reference lets one dialog stand
  // for them, and a new one open after it is gone.
  if (open.lock()) return;
  const auto& texts = kv_TextL10N::INST();
  kv_DialogCloser closer;
  const auto dialog = kv_PopupManager::INST->Popup(
      0, kv_ConstVars::DUNNETHELPER_MAINTENANCE_POPUP,
      {.data = {texts.Get(TID_MAINTENANCE)}, .buttonNames = {texts.Get(TID_OK)}, .buttonHandlers = {closer.closing()}});
  closer.watch(dialog);
  open = dialog.get();
}

}  // namespace qd_DunnetHelper
