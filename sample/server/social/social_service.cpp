/*
 * Registers the social service's routes on the web server and keeps its users, keys and logins in
 * maps. A client first fetches a common key with a temporary one, logs in under that key, and then
 * sends its session key, by which on() finds the user. open() deciphers requests and seals
 * answers, so the handlers see plain JSON. The /api/dunnet routes know the player by the game's
 * session key instead, and their /login hands out the portal key that /account/reauth looks up.
 * Callbacks hold this, so the object must outlive their calls.
 */
#include "server/social/social_service.h"

#include <fmt/chrono.h>
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "base/lists/lookup.h"
#include "base/text/base64.h"
#include "base/text/json.h"
#include "game/social/dunnet/crypto_helper.h"
#include "platform/cipher.h"
#include "protocol/login_session.h"
#include "server/game_server.h"
#include "server/web_server.h"

namespace {

using Json = SocialService::Json;
using Reply = WebServer::Reply;

constexpr int SUCCESS = 20000, HTTP_MAINTENANCE = 291;

// emplace leaves a "code" that is already there, so a refusal keeps its own and a plain answer
// gets SUCCESS. The result follows from it: {"code": 41003} becomes "NG", an empty object "OK".
// The code must therefore be settled before the result is.
std::string complete(Json answer) {
  answer.emplace("code", SUCCESS);
  answer["result"] = answer["code"] == SUCCESS ? "OK" : "NG";
  answer.emplace("detail", "");
  return answer.dump();
}

}  // namespace

struct SocialService::Request {
  const WebServer::Request& web;
  std::string commonKey;
  Json fields;

  std::string field(const std::string& name) const { return WebServer::field(web, name); }
};

// The lookup given to live reads m_logins, which is constructed after live, so it may run only
// once construction is over. The poll callback moves live from the game server's loop.
SocialService::SocialService(WebServer& web, GameServer& game, OperatorProof isOperatorToken)
    : live([this](const std::string& key) { return loginOf(key); }),
      m_web(web),
      m_game(game),
      m_isOperatorToken(std::move(isOperatorToken)) {
  game.atPoll.push_back([this] { live.poll(); });
  serveKeys();
  serveLogins();
  serveChannel();
  serveProfiles();
  serveFriends();
  serveTalk();
  serveLinks();
  for (const char* const absent : {"@Marigold", "@Oswin", "@Tilda"}) userOf(absent);
  serveRankings();
  serveTrophies();
  servePoints();
  serveNetCafe();
}

Json SocialService::refused(int code) { return {{"code", code}, {"detail", "refused"}}; }

std::string SocialService::now() { return fmt::format("{:%Y-%m-%d %H:%M:%S}", fmt::localtime(std::time(nullptr))); }

// Walks the whole map, since that is keyed by account and not by id. Null when nobody has the id.
SocialService::User* SocialService::find(const std::string& id) {
  for (auto& [account, user] : m_users)
    if (user.id == id) return &user;
  return nullptr;
}

// The number is the map's size after the insertion, so ids stay unique only as long as no user is
// erased. The seventh user gets PAL00007 and icon (7 - 1) % 6 + 1 = 1 again. A leading "@" is left
// out of the nickname. References stay valid when more users come, because map nodes do not move.
SocialService::User& SocialService::userOf(const std::string& account) {
  const auto [place, isNew] = m_users.try_emplace(account);
  User& user = place->second;
  if (!isNew) return user;
  user.id = fmt::format("PAL{:05}", m_users.size());
  user.nickname = account.substr(account.starts_with('@'));
  user.icon = int(m_users.size() - 1) % PICTURES + 1;
  return user;
}

// Unknown and expired keys both give an empty login here, while on() tells them apart.
LiveChannel::Login SocialService::loginOf(const std::string& sessionKey) const {
  const auto login = m_logins.find(sessionKey);
  if (login == m_logins.end() || login->second.isExpired) return {};
  return {login->second.user->id, login->second.commonKey};
}

// Logins are marked and not erased: open() still needs their common key to encipher the EXPIRED
// refusal.
void SocialService::expireSessions() {
  for (auto& [key, login] : m_logins) login.isExpired = true;
}

// --- Sessions ---

// The one answer in clear.
void SocialService::serveKeys() {
  m_web.onMainThread("/social/crypt/commonkey/https", [this](const WebServer::Request&) {
    if (isInMaintenance) return Reply{.status = HTTP_MAINTENANCE};
    const std::string temporary = GameServer::newKey();
    // Kept under the temporary key, so that open() can find it when the login request names that
    // key.
    const std::string& common = m_commonKeys[temporary] = platform::randomBytes(32);
    return Reply{.body = complete({{"common_key", Base64::encodeForUrl(common)}, {"temp_key", temporary}})};
  });
}

// All others are enciphered with the key that the request came with.
void SocialService::open(const std::string& path, std::function<Json(const Request&)> answer) {
  m_web.onMainThread("/social" + path, [=, this](const WebServer::Request& web) {
    if (isInMaintenance) return Reply{.status = HTTP_MAINTENANCE};
    Request request{web};
    // A session key wins over a temporary one when both are known. With neither there is no key to
    // encipher an answer with, hence the bare 403.
    const auto login = m_logins.find(request.field("key"));
    const auto temporary = m_commonKeys.find(request.field("temp_key"));
    if (login != m_logins.end()) request.commonKey = login->second.commonKey;
    else if (temporary != m_commonKeys.end()) request.commonKey = temporary->second;
    else return Reply{.status = 403};
    const std::string sealed = request.field("e");
    const auto clear = qd_CryptoHelper::DecryptResponseValue(request.commonKey, sealed);
    // A request without "e" counts as one without fields. Whatever else does not parse to an
    // object is refused before the handler runs, and that refusal is enciphered like an answer.
    request.fields = sealed.empty() ? Json::object() : kv_ParseJson(clear.value_or(""));
    const std::string text = complete(request.fields.is_object() ? answer(request) : refused(BAD_REQUEST));
    return Reply{.body = Base64::encodeForUrl(platform::seal(request.commonKey, text))};
  });
}

// open() also lets in requests that have just a temporary key, so the login is looked up again
// here: without one the answer is NO_LOGIN, and the handler is not called.
void SocialService::on(const std::string& path, Handler handler) {
  open(path, [=, this](const Request& request) {
    const auto login = m_logins.find(request.field("key"));
    if (login == m_logins.end()) return refused(NO_LOGIN);
    return login->second.isExpired ? refused(EXPIRED) : handler(*login->second.user, request.fields);
  });
}

Json SocialService::logIn(const Request& request, const std::string& account) {
  User& user = userOf(account);
  const std::string key = GameServer::newKey();
  // The session goes on with the common key of the login request. The pointer into m_users holds
  // because its nodes stay in place.
  m_logins[key] = {request.commonKey, &user};
  return {{"unique_id", user.id}, {"nickname", user.nickname}, {"key", key}, {"message", "Welcome back."}};
}

void SocialService::serveLogins() {
  open("/account/reauth", [this](const Request& request) {
    const auto account = m_portalKeys.find(request.fields.value("pyx_key", ""));
    return account == m_portalKeys.end() ? refused(NO_LOGIN) : logIn(request, account->second);
  });
  open("/account/channelling/reauth", [this](const Request& request) {
    const std::string viewer = request.fields.value("viewer_id", "");
    const auto* const account = kv_FirstWith(m_game.world().m_vecAccount, &Account::m_strViewerId, viewer);
    // The operator's token is checked only when an account has that viewer id.
    return account && m_isOperatorToken(viewer, request.fields.value("token", "")) ? logIn(request, account->m_strName)
                                                                                   : refused(NO_LOGIN);
  });
}

void SocialService::serveChannel() {
  on("/resource/wsserver/list", [this](User&, const Json&) {
    const auto server = [](const Json& host, int port, int connections) {
      return Json{{"host", host}, {"port", port}, {"path", "/live"}, {"loadaverage", 0}, {"connections", connections}};
    };
    // The first entry alone leads to live. Names under .invalid never resolve, and "a@b" is no
    // host name, yet it shows the fewest connections, 0 against 3 and 7. A client that goes by
    // that count must be able to move on to the next entry.
    const Json servers = {server("127.0.0.1", live.port(), 3), server("busy.invalid", 1, 7), server("a@b", 1, 0)};
    return Json{{"total", servers.size()}, {"wsservers", servers}};
  });
}

// --- For the game's web server, whose answers have other codes ---

void SocialService::serveLinks() {
  const auto guarded = [this](const std::string& path, std::function<Json(Account&, const WebServer::Request&)> work) {
    m_web.onMainThread("/api/dunnet" + path, [=, this](const WebServer::Request& request) {
      // The header's key leads to an account name and that to the account; a miss at either step
      // gives "001". This comes before the maintenance check, so a stale key gets "001" even
      // during maintenance.
      const auto key = request.headers.find("gsk");
      const std::string* const name = key == request.headers.end() ? nullptr : m_game.accountOfKey(key->second);
      Account* const account = name ? m_game.world().find(*name) : nullptr;
      if (!account) return Reply{.body = R"({"code": "001", "message": "Please sign in again."})"};
      if (isInMaintenance) return Reply{.body = R"({"code": "006"})"};
      return Reply{.body = work(*account, request).dump()};
    });
  };
  // A guest returns before userOf is called, so no user is made for it here.
  guarded("/login", [this](Account& account, const auto&) {
    if (account.m_nChannel == kv_LoginChannelType::GUEST)
      return Json{{"code", "000"}, {"payload", {{"is_dunnet", "N"}}}};
    const std::string key = GameServer::newKey();
    m_portalKeys[key] = account.m_strName;
    return Json{
        {"code", "000"},
        {"payload", {{"channel_session_key", key}, {"is_dunnet", userOf(account.m_strName).isLinked ? "Y" : "N"}}}};
  });
  guarded("/join", [this](Account& account, const WebServer::Request& request) {
    User& user = userOf(account.m_strName);
    if (WebServer::field(request, "unique_id") != user.id) return Json{{"code", "002"}};
    user.isLinked = true;
    return Json{{"code", "000"}};
  });
  guarded("/get_trophy_item", [this](Account& account, const WebServer::Request& request) {
    // Both parts together name the trophy, such as "QAVM" and "1" as "QAVM1".
    return giveTrophyReward(account,
                            WebServer::field(request, "content_id") + WebServer::field(request, "achievement_id"));
  });
  guarded("/buy_point_item", [this](Account& account, const WebServer::Request& request) {
    return exchange(account, std::atoi(WebServer::field(request, "id").c_str()));
  });
  guarded("/set_trophy_flag", [this](Account& account, const WebServer::Request& request) {
    const int trophy = std::atoi(WebServer::field(request, "achievement_cid").c_str());
    // The range is that of the bits in one byte, into which /content/achievement packs these
    // numbers.
    if (trophy < 0 || trophy > 7) return Json{{"code", "001"}, {"message", "There is no such trophy."}};
    userOf(account.m_strName).clearedTrophies.insert(trophy);
    return Json{{"code", "000"}};
  });
  for (const char* path : {"/set_trophy_flag_sync", "/set_trophy_item_sync", "/push_resister"})
    guarded(path, [](Account&, const auto&) { return Json{{"code", "000"}}; });
}
