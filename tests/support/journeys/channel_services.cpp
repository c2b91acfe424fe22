/*
 * Sets up the web services that a channel sign-in needs, all on one web server and around one game
 * server. The client finds them by the remote configuration, which playAt() fills with their
 * addresses and switches. enterCommunity() plays the way into the community from the home town,
 * with or without the linking dialog.
 */
#include "support/journeys/channel_services.h"

#include "base/text/string_helper.h"
#include "data/enums/screen_ids.h"
#include "game/scenes/loading/loading_bar_helper.h"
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
  // Built last, as it takes what serveOperator() returns.
  social.emplace(web, game, serveOperator(web, game));
}

void ChannelServices::playAt(WebServer& web, const std::string& webAddress, int gamePort) {
  // A missing configuration throws here, so a test must run where this relative path leads to the
  // sample.
  std::string config = platform::readFile("sample/server/config_remote.xml").value();
  config = ReplaceAll(ReplaceAll(config, "{server}", webAddress), "{port}", std::to_string(gamePort));
  // Works on the text of the XML: "use_pyx_login>false" becomes "use_pyx_login>true". A switch
  // that is not in the file changes nothing.
  for (const std::string& name : m_switches) config = ReplaceAll(config, name + ">false", name + ">true");
  // Deflated once and kept by the handler, so later changes to the switches or addresses need
  // another playAt().
  web.on("/configs/", [body = platform::deflate(config)](auto&) { return WebServer::Reply{.body = body}; });
}

void enterCommunity(Robot& robot, Where where) {
  const auto until = [&](auto condition) { robot.until(condition, Robot::PATIENCE_MS, where); };
  const auto asks = [&] { return robot.sees({"OK", where}); };
  // The user's label can be filled while a dialog is still up, so both are tested.
  const auto hasEntered = [&] { return !robot.text(UIFileCID::DunnetMenu, "label_user_id", where).empty() && !asks(); };
  until([&] { return !asks(); });  // the last dialog fades
  robot.tap(UIFileCID::DunnetIcon, "btn_icon", where);
  // Waits for whichever comes first, as the dialog does not appear once the account is linked.
  until([&] { return asks() || hasEntered(); });
  if (asks()) robot.tap({"OK", where});
  until(hasEntered);
  until([] { return !qd_LoadingBarHelper::NowLoading() && !qd_LoadingBarHelper::NowSemiLoading(); });
}
