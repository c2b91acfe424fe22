/*
 * Logs a player of the platform's operator in to the social service in two steps. The first
 * request asks the game's web server for the channel and whether the account is linked; the second
 * presents the player to the service, whose answer fills the shared session. Failures in either
 * step reach the same callback, and maintenance has its own.
 */
#include "game/social/dunnet/operator_login.h"

#include <nlohmann/json.hpp>

#include "base/capabilities_helper.h"
#include "data/constants/const_vars.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/nuv_request.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "game/social/dunnet/dunnet_link.h"

static void takeSession(const kv_WebValue& answer) {
  // Has to come before PlayerUniqueId is set below, which reads this id back.
  qd_LoginHelper::setUniqueId(answer["unique_id"].text());
  qd_DunnetHelper::Session& session = qd_DunnetHelper::session();
  qd_DunnetHelper::takeSessionKey(answer["key"].text());
  session.PlayerNickName = answer["nickname"].text();
  session.PlayerUniqueId = qd_LoginHelper::UniqueId();
  session.IsConnected = session.IsLoggedIn = true;
}

void NUVHelper::RequestNUVToDunnetLogin(kv_Call<> onSucess, kv_Call<> onFail, kv_Call<> onMaintenance) {
  const auto answered = [=](const kv_WebAnswer& answer) {
    if (answer.succeeded()) {
      takeChannel(answer);
      ReqeustPyxReauthChanneling(answer.payload()["is_dunnet"].decoded() == "Y", onSucess, onFail);
    } else if (answer.code() == "006") {
      // Only this code counts as maintenance; the flag is set before the callback, which may thus
      // rely on it.
      qd_DunnetHelper::session().IsMaintenance = true;
      onMaintenance();
    } else {
      onFail();
    }
  };
  post(qd_WebRequestHelper::APIRequestURL() + kv_ConstVars::LINK_DUNNETLOGIN, {}, answered,
       [onFail](const std::string&) { onFail(); });
}

void NUVHelper::ReqeustPyxReauthChanneling(bool dunnetLogIn, kv_Call<> onSucess, kv_Call<> onFailed) {
  const nlohmann::json parameters = {
      {"channelling_id", qd_LoginHelper::ChannelType() == kv_LoginChannelType::PYX ? 1 : 2},
      {"viewer_id", GetViewerID()},
      {"token", GetOneTimeTokenID()},
      {"device_id", kv_ConstVars::DUNNETHELPER_DEVICE_UUID_DUMMY},
      {"platform_id", qd_CapabilitiesHelper::platformType()},
      {"content_id", "QAVM"},
      {"content_user_id", qd_LoginHelper::UniqueId()},
      {"server_version", "0.0.0"},
      {"client_version", "0.0.1"}};
  // The session is filled before onSucess runs, so the caller can use it there. Joining comes last
  // and has no effect on the reported success.
  const auto accepted = [dunnetLogIn, onSucess = std::move(onSucess)](const kv_WebValue& answer) {
    takeSession(answer);
    onSucess();
    if (!dunnetLogIn) qd_DunnetHelper::RequestConnectWithPyxOnJoin(answer["unique_id"].text());
  };
  // Set before the request goes out, and not taken back here if it fails.
  qd_DunnetHelper::session().NUVLINKPYXREAUTH = true;
  qd_DunnetHelper::RequestWithKey(
      kv_ConstVars::REQUEST_CHANNELING, parameters,
      {{qd_WebRequestHelper::INST, accepted}, [=](const kv_WebValue&) { onFailed(); }, onFailed});
}
