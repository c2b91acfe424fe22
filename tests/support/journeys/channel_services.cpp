#include "support/journeys/channel_services.h"

#include "base/text/string_helper.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "server/billing.h"
#include "server/operator_routes.h"
#include "server/web_server.h"

using qd_StringHelper::ReplaceAll;

void ChannelServices::serve(WebServer& web, SampleServer& server) {
  GameServer& game = *server.operator->();
  playAt(web, web.address(), server.port());
  serveWebLogin(web, game, settings);
  serveBilling(web, game);
  servePages(web);
  game.webAddress = web.address();
  social.emplace(web, game, serveOperator(web, game));
}

void ChannelServices::playAt(WebServer& web, const std::string& webAddress, int gamePort) {
  std::string config = platform::readFile("sample/server/config_remote.xml").value();
  config = ReplaceAll(ReplaceAll(config, "{server}", webAddress), "{port}", std::to_string(gamePort));
  for (const std::string& name : m_switches) config = ReplaceAll(config, name + ">false", name + ">true");
  web.on("/configs/", [body = platform::deflate(config)](auto&) { return WebServer::Reply{.body = body}; });
}
