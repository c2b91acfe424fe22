/*
 * Finds the account whose session key is in the "gsk" header, and wraps the services' answers as
 * JSON with a code and a payload.
 */
#include "server/web_session.h"

#include "server/game_server.h"

Account* signedInAccount(GameServer& game, const WebServer::Request& request) {
  const auto key = request.headers.find("gsk");
  const std::string* const name = key == request.headers.end() ? nullptr : game.accountOfKey(key->second);
  return name ? game.world().find(*name) : nullptr;
}

WebServer::Reply coded(const char* code, const nlohmann::json& payload) {
  return {.body = nlohmann::json{{"code", code}, {"payload", payload}}.dump()};
}
