#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string>

#include "objects/call.h"

class kv_WebValue;

// The session at the maker's social service. A request that it is not ready for is dropped, and nobody is called back.
namespace qd_DunnetHelper {

struct Session {
  std::string sessionKeyPYXCA, PlayerNickName, PlayerUniqueId;
  bool IsConnected = false;  // the game's account is linked to one of the service
  bool IsLoggedIn = false, IsMaintenance = false;
  bool NUVLINKPYXREAUTH = false;  // the next request carries the temporary key
};
inline Session& session() {
  static Session& present = *new Session;
  return present;
}

using KeyedAnswer = kv_Call<const kv_WebValue&>;

// Stands for the client, which is still to be built.
class KeyedService {
 public:
  virtual void request(const std::string& api, const nlohmann::json& params, KeyedAnswer onSuccess,
                       KeyedAnswer onFailed) = 0;
  virtual void join(const std::string& uniqueId) = 0;

 protected:
  ~KeyedService() = default;
};
inline KeyedService* keyedService = nullptr;

inline void RequestWithKey(const std::string& api, const nlohmann::json& params, KeyedAnswer onSuccess,
                           KeyedAnswer onFailed = nullptr) {
  if (keyedService) keyedService->request(api, params, std::move(onSuccess), std::move(onFailed));
}

inline void RequestConnectWithPyxOnJoin(const std::string& uniqueId) {
  if (keyedService) keyedService->join(uniqueId);
}

inline void SetNotiCount() {}  // asks what is new, for the service's icon

// Asks whether the portal's account is linked, and logs it in there. So far it always fails.
inline void RequestLoginCheck(kv_Call<> /*onSuccess*/ = nullptr, kv_Call<> onFailed = nullptr,
                              bool /*isSkipDialog*/ = true) {
  onFailed();
}

void ShowDunnetMaintenanceDialog();  // one at a time

}  // namespace qd_DunnetHelper
