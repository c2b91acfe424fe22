/*
 * Hands out tokens for viewer ids and turns them into game sessions. credential() stores a new
 * token for a viewer, and the other routes act only on a viewer id that comes with its token,
 * which provenViewer() checks. A viewer belongs to the account whose m_strViewerId is its id:
 * logIn() makes such an account when there is none, link() ties the viewer to the account already
 * signed in. The web handlers and the returned proof share one routes object, and so one map of
 * tokens.
 */
#include "server/operator_routes.h"

#include <fmt/format.h>

#include <random>

#include "base/lists/lookup.h"
#include "protocol/login_session.h"
#include "server/game_server.h"
#include "server/web_session.h"

namespace {

using Reply = WebServer::Reply;
using Request = WebServer::Request;

constexpr const char *DONE = "000", *REFUSED = "001", *LINKED_ALREADY = "002", *SERVER_ERROR = "500";

class OperatorRoutes {
 public:
  explicit OperatorRoutes(GameServer& game) : m_game(game) {}

  // The client reads this one by position, and skips the id's first two characters.
  Reply credential(const Request& request) {
    const std::string viewer = WebServer::field(request, "viewer_id");
    // The empty id needs its own test, since find_first_not_of() finds nothing wrong in it, and
    // provenViewer() uses the empty string for failure.
    if (viewer.empty() || viewer.find_first_not_of("0123456789") != viewer.npos) return coded(REFUSED);
    std::random_device dice;
    const std::string& token = m_tokens[viewer] = fmt::format("{:08x}{:08x}", dice(), dice());
    // Doubled braces are fmt's way to write one. Viewer 42 is sent as --42.
    return {.body = fmt::format(R"({{"code":"000","payload":{{"viewer_Id":"--{}","onetime_token":"{}"}}}})", viewer,
                                token)};
  }

  bool isTokenOf(const std::string& viewer, const std::string& token) const {
    // find() instead of operator[], so that asking about an unknown viewer adds no empty token
    // that could then match.
    const auto found = m_tokens.find(viewer);
    return found != m_tokens.end() && found->second == token;
  }

  Reply logIn(const Request& request) {
    const std::string viewer = provenViewer(request);
    if (viewer.empty()) return coded(REFUSED);
    Account* account = accountOfViewer(viewer);
    // The inner assignment runs before bind(), so account is set for the answer below too. Viewer
    // 42 gets the account viewer42.
    if (!account && !bind(*(account = &m_game.world().add("viewer" + viewer, "new")), viewer))
      return coded(SERVER_ERROR);
    return coded(DONE, {{"game_session_key", m_game.openSession(account->m_strName)},
                        {"unique_id", account->m_strName},
                        {"channel_type", "NUV"}});
  }

  // Confirms the token without renewing or replacing it.
  Reply extend(const Request& request) { return coded(provenViewer(request).empty() ? REFUSED : DONE); }

  Reply link(const Request& request) {
    const std::string viewer = provenViewer(request);
    Account* const account = signedInAccount(m_game, request);
    if (viewer.empty() || !account) return coded(REFUSED);
    // Refused when either side is taken, which keeps one viewer to one account.
    if (accountOfViewer(viewer) || !account->m_strViewerId.empty()) return coded(LINKED_ALREADY);
    return bind(*account, viewer) ? coded(DONE, {{"channel_type", account->m_nChannel}}) : coded(SERVER_ERROR);
  }

 private:
  std::string provenViewer(const Request& request) const {
    const std::string viewer = WebServer::field(request, "viewer_id");
    return isTokenOf(viewer, WebServer::field(request, "onetime_token")) ? viewer : "";
  }

  // Call it with a proven viewer only: accounts without a viewer have an empty m_strViewerId, so
  // an empty id would find one of those.
  Account* accountOfViewer(const std::string& viewer) {
    return kv_FirstWith(m_game.world().m_vecAccount, &Account::m_strViewerId, viewer);
  }

  bool bind(Account& account, const std::string& viewer) {
    account.m_strViewerId = viewer;
    account.m_nChannel = kv_LoginChannelType::NUV;
    return m_game.save();
  }

  GameServer& m_game;
  std::map<std::string, std::string> m_tokens;  // by viewer
};

}  // namespace

OperatorProof serveOperator(WebServer& web, GameServer& game) {
  const auto routes = std::make_shared<OperatorRoutes>(game);
  const auto serve = [&](const char* path, Reply (OperatorRoutes::*route)(const Request&)) {
    // The routes change the tokens and the world without a lock, hence onMainThread(). Each
    // handler holds a copy of the shared_ptr, which keeps the routes alive after this function
    // returns.
    web.onMainThread(path, std::bind_front(route, routes));
  };
  serve("/api/auth/get_nuv_credential", &OperatorRoutes::credential);
  serve("/api/auth/nuv_login", &OperatorRoutes::logIn);
  serve("/api/auth/nuv_extend", &OperatorRoutes::extend);
  serve("/api/auth/nuv_link", &OperatorRoutes::link);
  return std::bind_front(&OperatorRoutes::isTokenOf, routes);
}
