#pragma once

#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>

#include "platform/connections/http.h"

// Asks the game's web services. The address is a base of the remote configuration and the path, with nothing put
// between them. Each request ends in one call of its loader, unless that call's owner is gone; none is tried again.
// The game's own services answer {"code": "000", "message": …, "payload": {…}}, with texts that want DeCodeURL().
//   qd_WebRequestHelper::INST->RequestToAPI("/auth/guest_login?", {{"id", id}}, {{this, onText}, {this, onError}});
class qd_WebRequestHelper final : public kv_IBase {
 public:
  enum TargetHost { TARGET_HOST_WEBSERVER, TARGET_HOST_DUNNET, TARGET_HOST_WEBSOCKET };
  enum Method { POST, GET, POST_ONCE };  // the last by httpPostOnce
  using Form = platform::HttpFields;
  struct Loader {
    kv_Call<std::string&> complete;
    kv_Call<const platform::IoError&> ioError;
    kv_Call<int> httpStatus;  // before them, if an answer came at all
  };

  static inline qd_WebRequestHelper* INST = nullptr;  // there once the remote configuration is

  qd_WebRequestHelper() { INST = this; }
  void dispose() override;

  // These carry the game session key. The first shows a server's or a database's error before the loader hears.
  void RequestToAPI(const std::string& apiURL, const Form& urlParams, Loader loader, Method methodType = POST);
  void RequestToBilling(const std::string& apiURL, const Form& urlParams, Loader loader, Method methodType = POST);
  void RequestToServerList(const std::string& apiURL, const Form& urlParams, Loader loader, Method methodType = POST);
  // The social service never gets it.
  void RequestToDunnet(const std::string& apiURL, const Form& urlParams, Loader loader, Method methodType = GET);

  static std::string APIRequestURL();
  static std::string BillingRequestURL();
  static std::string DunnetRequest();
  static std::string PyxLoginPageURL();
  static std::string ClientId();
  static const std::string& RequestContentTypeJosn();

  // Null for a text that is no JSON, from whichever host.
  static nlohmann::json GetDecodedJsonValue(std::string_view jsonData);
  // None for an answer that is no JSON object; empty when it has no such text.
  static std::optional<std::string> codeOf(std::string_view answer);
  static std::string DeCodeURL(std::string_view strURL);  // a broken escape stays as it is
  static std::string unescape(std::string_view text);     // here %XX and %uXXXX are 16-bit units, not bytes of UTF-8
  static std::string EnCodeURL(std::string_view strURL);

 private:
  ~qd_WebRequestHelper() override { dispose(); }
};
