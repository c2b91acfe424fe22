#pragma once

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>

#include "objects/call.h"
#include "protocol/web_answer.h"

// The client of the maker's social service, by subject: its session here, the way through the game's own web server in
// dunnet_link.h, and dunnet_profile.h, dunnet_friends.h, dunnet_talk.h, dunnet_rankings.h, dunnet_points.h and
// dunnet_trophies.h. What it has told stays in dunnet_caches.h. Every request but the first is enciphered.
//   RequestFriend_Release(id, {{this, [this](const kv_WebValue& answer) { … }}, onRefused, onDropped});
namespace qd_DunnetHelper {

// Nothing of it is ever logged or saved.
struct Session {
  std::string preparedKey, sessionKey_TempForAuth;  // for the next login
  std::string commonKey, sessionKeyPYXCA;           // of the latest one that succeeded
  std::string pyxKey;                               // the portal's
  bool isPrepared = false;
  bool IsConnected = false;  // the game's account is linked to one of the service
  bool IsLoggedIn = false, IsMaintenance = false;
  bool NUVLINKPYXREAUTH = false;  // the next request carries the temporary key
  std::string PlayerUniqueId, PlayerNickName, PlayerWelcomeMessage, playerContentUserId;
};
inline Session& session() {
  static Session& present = *new Session;
  return present;
}
void reset();                          // as at the start of the program
void takeSessionKey(std::string key);  // of a login under the prepared key

// Whoever asks hears one of the three once. A refusal is the service's answer, and a missing value when none came.
// `onDropped` may be called before the asking function returns: there was no session to ask in, the service is in
// maintenance, or its answer says nothing.
struct Reply {
  kv_Call<const kv_WebValue&> onSuccess, onFailed;
  kv_Call<> onDropped;
};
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

// Null parameters send the key alone. An expired session is renewed on the way, once.
void RequestWithKey(const std::string& api, const nlohmann::json& params, Reply reply, bool bUseLoadingUI = true);
Reply after(std::function<void(const kv_WebValue&)> take, Reply reply);  // a success comes to `take` first
// For tests: gets the requests in the place of the service.
inline std::function<void(const std::string& api, const nlohmann::json& params, const Reply& reply)> standIn;

std::string EncryptRequestValue(const nlohmann::json& params);
std::optional<std::string> DecryptResponseValue(const std::string& text);

void SetDefaultInfo(nlohmann::json& target);
int GetPlatformType();  // by the service's own numbers

void SetNotiCount();  // asks what is new, for the service's icon and its hub

void ShowDunnetMaintenanceDialog();  // one at a time

}  // namespace qd_DunnetHelper
