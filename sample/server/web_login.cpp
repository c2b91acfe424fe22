/*
 * Answers the game's login requests and the checks that follow them. The guest login, the skip
 * login and the portal page each settle on an account and meet in signIn, which saves it and opens
 * a session. The guarded routes then find the account by that session and report maintenance,
 * bans, terms and servers. Answers are JSON with a "code", apart from the portal page, which packs
 * its answer into a redirect.
 */
#include "server/web_login.h"

#include "base/text/base64.h"
#include "data/constants/const_vars.h"
#include "protocol/login_session.h"
#include "protocol/web_answer.h"
#include "protocol/web_request_helper.h"
#include "server/game_server.h"
#include "server/web_session.h"

namespace {

using Json = nlohmann::json;
using Request = WebServer::Request;
using Reply = WebServer::Reply;

std::string encoded(std::string_view text) { return qd_WebRequestHelper::EnCodeURL(text); }

// A null payload is left out altogether, so done() gives just {"code": "000"}.
Json done(Json payload = nullptr) {
  Json answer{{"code", "000"}};
  if (!payload.is_null()) answer["payload"] = std::move(payload);
  return answer;
}

Json unknownKey() { return {{"code", "001"}, {"message", "Please sign in again."}}; }
Json notSaved() { return {{"code", "500"}}; }

// Null when the key has no session or the named account is not in the world.
Account* accountOfSession(GameServer& game, const std::string& key) {
  const std::string* const name = game.accountOfKey(key);
  return name ? game.world().find(*name) : nullptr;
}

// --- Logins ---

Json signIn(GameServer& game, Account& account) {
  // The skip key is made once and then kept, so it stays the same over later logins, while each
  // login opens a session of its own.
  if (account.m_strSkipKey.empty()) account.m_strSkipKey = GameServer::newKey();
  // Saving comes first, so that no key is handed out for an account that could not be stored.
  if (!game.save()) return notSaved();
  return done({{"login_skip_key", account.m_strSkipKey},
               {"game_session_key", game.openSession(account.m_strName)},
               {"channel_type", account.m_nChannel},
               {"unique_id", account.m_strName}});
}

// Takes the first free number: with guest1 and guest3 present, the new one is guest2. The channel
// is set before signIn, which saves it along with the rest.
Json logInGuest(GameServer& game, const std::string& start) {
  int number = 1;
  while (game.world().find("guest" + std::to_string(number))) ++number;
  Account& account = game.world().add("guest" + std::to_string(number), start);
  account.m_nChannel = kv_LoginChannelType::GUEST;
  return signIn(game, account);
}

// An account has an empty skip key until its first signIn. The check for an empty key keeps a
// request without one from matching such an account.
Json skipLogin(GameServer& game, const std::string& key) {
  for (Account& account : game.world().m_vecAccount)
    if (!key.empty() && account.m_strSkipKey == key) return signIn(game, account);
  return unknownKey();
}

Account& portalAccount(GameServer& game, const std::string& start) {
  Account* const account = game.world().find("portal");
  return account ? *account : game.world().add("portal", start);
}

// With "pyx_link" the account behind the given session key moves to the portal's channel and keeps
// its name and data; otherwise the shared portal account is used. Only the first way can end
// without an account. After the change, the social service's /login no longer treats a linked
// guest as a guest.
Json authorize(GameServer& game, const kv_WebValue& state, const std::string& start) {
  const bool links = state["type"].text() == "pyx_link";
  Account* const account = links ? accountOfSession(game, state["gsk"].text()) : &portalAccount(game, start);
  if (!account) return unknownKey();
  account->m_nChannel = kv_LoginChannelType::PYX;
  Json answer = signIn(game, *account);
  answer["message"] = links ? "The account is linked." : "Welcome.";
  return answer;
}

// The state is the last of the query, and not escaped.
Reply portalPage(GameServer& game, const Request& request, const std::string& start) {
  // Everything after the first match is taken, so "=" or "&" in the state does no harm, but a
  // parameter behind it would spoil the decoding. The "&" also means that the state cannot be the
  // first parameter. A state that is absent or does not decode gives 400.
  const std::string lead = "&state=";
  const auto found = request.target.find(lead);
  const auto state =
      found == std::string::npos ? std::nullopt : Base64::decode(request.target.substr(found + lead.size()));
  if (!state) return {.status = 400};
  // Three layers, which the receiver undoes in reverse: the JSON is URL-encoded, then put in
  // Base64, then URL-encoded again for the address, where "+", "/" and "=" have meanings of their
  // own.
  const std::string payload = Base64::encode(encoded(authorize(game, kv_WebValue(*state), start).dump()));
  return {.status = 302,
          .headers = {{"Location", kv_ConstVars::LOGINHELPER_SCHEME_URL + "payload=" + encoded(payload)}}};
}

// --- Gates ---

Json serviceStatus(const LoginSettings& settings, const std::string& pages) {
  return done({{"service_type", settings.serviceType},
               {"service_msg", encoded("Thank you for playing.")},
               {"service_url", encoded(pages + "notice")},
               {"IS_MAINTEANCE", settings.maintenance ? "Y" : "N"},
               {"DISP_YN", "Y"},
               {"MAINTE_END_DT", encoded("Until 18:00")},
               {"CONTENTS", encoded("The valley is being looked after.")}});
}

Json termsStatus(const Account& account, const std::string& pages) {
  // "USE_CHECK_YN" turns to "Y" once /provision/check_use has been called for the account.
  return done({{"USE", encoded(pages + "terms")},
               {"RIGHT", encoded(pages + "notice")},
               {"PAY", encoded(pages + "manual")},
               {"USE_CHECK_YN", account.m_bAcceptedTerms ? "Y" : "N"}});
}

// Both are this one server. Members come as numbers or as texts.
Json serverList(int port) {
  const Json busy{{"SERVER_ID", 1}, {"SERVER_IP", "127.0.0.1"}, {"PERCENT", 70}, {"SERVER_PORT", port}};
  const Json quiet{
      {"SERVER_ID", "2"}, {"SERVER_IP", "127.0.0.1"}, {"PERCENT", "9"}, {"SERVER_PORT", std::to_string(port)}};
  return done({{"server_list", Json::array({busy, quiet})}});
}

}  // namespace

void serveWebLogin(WebServer& web, GameServer& game, const LoginSettings& settings) {
  // Each handler keeps a copy of answer. The references to web and to this lambda are used only
  // while the routes are registered.
  const auto open = [&](const std::string& path, std::function<Json(const Request&)> answer) {
    web.onMainThread("/api" + path, [=](const Request& request) { return Reply{.body = answer(request).dump()}; });
  };
  const auto guarded = [&](const std::string& path, std::function<Json(Account&)> answer) {
    // game is taken by reference because the handler must work on the live server and its accounts
    // long after this function has returned.
    open(path, [=, &game](const Request& request) {
      Account* const account = signedInAccount(game, request);
      return account ? answer(*account) : unknownKey();
    });
  };
  // Read once here, so the web server must already know its address. The handlers copy the string,
  // as this local is gone by the time they run.
  const std::string pages = web.address() + "/pages/";

  open("/auth/guest_login", [&](const Request&) { return logInGuest(game, settings.guestStart); });
  open("/auth/login_skip",
       [&](const Request& request) { return skipLogin(game, WebServer::field(request, "login_skip_key")); });
  web.onMainThread("/login/auth/oauth/authorize",
                   [&](const Request& request) { return portalPage(game, request, settings.portalStart); });

  // The settings are held by reference, so a change shows in the next answer.
  guarded("/maintenance/status", [&settings, pages](Account&) { return serviceStatus(settings, pages); });
  guarded("/user/is_ban", [](Account& account) {
    // The code is "000" either way; a ban shows only in the payload being there.
    return account.m_bBanned ? done({{"message", encoded("This account is banned.")}}) : done();
  });
  guarded("/provision/status", [pages](Account& account) { return termsStatus(account, pages); });
  guarded("/provision/check_use", [&game](Account& account) {
    account.m_bAcceptedTerms = true;
    return game.save() ? done() : notSaved();
  });
  guarded("/info/get_server_list", [&game](Account&) { return serverList(game.port()); });
}
