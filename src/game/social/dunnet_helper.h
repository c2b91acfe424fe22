#pragma once

#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>

#include "objects/call.h"
#include "protocol/web_answer.h"

// The client of the maker's social service, by subject: its session here, the way through the game's own web server in
// dunnet_link.h. Every request but the first of a session is enciphered.
//   qd_DunnetHelper::RequestWithKey("/account/profile?", nullptr, {this, [this](const kv_WebValue& answer) { … }},
//                                   {this, [this](const kv_WebValue& refusal) { … }}, true, {this, [this] { … }});
namespace qd_DunnetHelper {

// Nothing of it is ever logged or saved.
struct Session {
  std::string preparedKey, sessionKey_TempForAuth;  // for the next login
  std::string commonKey, sessionKeyPYXCA;           // of the latest one that succeeded
  std::string pyxKey;  // the portal's
  bool isPrepared = false;
  bool IsConnected = false;  // the game's account is linked to one of the service
  bool IsLoggedIn = false, IsMaintenance = false;
  bool NUVLINKPYXREAUTH = false;  // the next request carries the temporary key
  std::string PlayerUniqueId, PlayerNickName, PlayerWelcomeMessage, playerContentUserId;

  void takeKey(std::string key) { sessionKeyPYXCA = std::move(key), commonKey = preparedKey; }
};
inline Session& session() {
  static Session& present = *new Session;
  return present;
}
void reset();  // as at the start of the program

// Whoever asks hears one of these once. `onDropped` may come before the asking function returns: there was no session
// to ask in, the service is in maintenance, or its answer says nothing.
using KeyedAnswer = kv_Call<const kv_WebValue&>;
struct Outcome {
  kv_Call<> onSuccess, onFailed, onDropped;
  bool isSkipDialog = true;  // of the maintenance
};

void Prepare(Outcome outcome);                              // gets fresh keys
void RequestCertificateWithPyxSessionKey(Outcome outcome);  // and logs in with the portal's
// Asks first whether the account is linked, and for the portal's key.
void RequestLoginCheck(Outcome outcome);
inline void RequestLoginCheck(kv_Call<> onSuccess = nullptr, kv_Call<> onFailed = nullptr, bool isSkipDialog = true,
                              kv_Call<> onDropped = nullptr) {
  RequestLoginCheck(Outcome{std::move(onSuccess), std::move(onFailed), std::move(onDropped), isSkipDialog});
}

// Null parameters send the key alone. A refusal gives the service's answer, a lost or unreadable one a missing value. An
// expired session is renewed on the way, once.
void RequestWithKey(const std::string& api, const nlohmann::json& params, KeyedAnswer onSuccess,
                    KeyedAnswer onFailed = nullptr, bool bUseLoadingUI = true, kv_Call<> onDropped = nullptr);

std::string EncryptRequestValue(const nlohmann::json& params);
std::optional<std::string> DecryptResponseValue(const std::string& text);

void SetDefaultInfo(nlohmann::json& target);
int GetPlatformType();  // by the service's own numbers

inline void SetNotiCount() {}  // asks what is new, for the service's icon

void ShowDunnetMaintenanceDialog();  // one at a time

}  // namespace qd_DunnetHelper
