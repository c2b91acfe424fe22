#pragma once

#include <string>

class GameServer;
class WebServer;

// What a test can change while the server runs. A ban is the account's.
struct LoginSettings {
  std::string guestStart = "new", portalStart = "new";  // files of accounts/
  bool maintenance = false;
  int serviceType = 0;  // from 2 on the service has ended
};

// The guest login, the login skip, the portal's page, the gates and the server list, on the game server's accounts. The
// portal asks for no password: it signs everybody in as its one account, "portal". All three must outlive the requests.
void serveWebLogin(WebServer& web, GameServer& game, const LoginSettings& settings);

// /pages/terms, notice, inquiry and manual.
void servePages(WebServer& web);
