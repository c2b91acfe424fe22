/*
 * Signs a player in by a session key that the client gets on its command line, and starts the
 * client anew when the server doesn't know the key for that account.
 */
#include "support/journeys/portal_robot.h"

#include "protocol/login_session.h"

PortalRobot::PortalRobot() : ChannelServices({"use_pyx_login"}) {
  serve(rig().web(), server);
  rig().polls.push_back([this] { social->live.poll(); });  // a game server that starts anew no longer does
}

void PortalRobot::submit(const std::string& account, const std::string&, Where where) {
  server.account(account).m_bAcceptedTerms = true;
  const std::string* const known = server->accountOfKey(m_key);
  if (!known || *known != account) {
    m_key = server->openSession(account);
    rig().arguments = {"--from-browser", m_key, std::to_string(kv_LoginChannelType::PYX), account + "'s id"};
    // The arguments are already in place, so the client that starts next gets the new key.
    end();
    startAtLogin(where);
  }
  tap({"Start", where});
}
