/*
 * Takes a connection from the version check through login to logout. The session's versionAccepted
 * is set by the version request and read by both ways of logging in, which differ only in how they
 * prove the account's name. The login hooks run as soon as a session is admitted, the load hooks
 * only when the client reports that it has loaded.
 */
#include "protocol/messages/login_messages.h"
#include "protocol/messages/system_messages.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

void checkVersion(Session& session, const CPacket_VERSION_REQ& request) {
  // All three numbers must match exactly. A later request with other numbers takes the acceptance
  // back.
  session.versionAccepted = request.m_usC2S == PacketData::C2S && request.m_usS2C == PacketData::S2C &&
                            request.m_usPacketData == PacketData::VERSION;
  session.send(CPacket_VERSION_RES{session.versionAccepted ? 0 : WRONG_VERSION});
}

// `name` is null when the client has proved none.
template <class Answer>
void admit(Session& session, const std::string* name, int platform) {
  GameServer& server = session.server();
  if (session.loggedIn()) return session.close();  // a connection is one account's
  if (!session.versionAccepted) return session.send(Answer{WRONG_VERSION});
  if (!name || !server.world().find(*name)) return session.send(Answer{UNKNOWN_KEY_OR_PASSWORD});
  // The later login wins. The first session is told why, closed and seen off before the new one
  // logs in, so that the two do not hold the account together.
  if (Session* const first = server.sessionOf(*name)) {
    first->send(CPacket_DISCONNECT_NOTIFY{LOGGED_IN_ELSEWHERE});
    first->close();
    server.seeOff(*first);
  }
  session.logIn(*name);
  // The date and the platform are stored before the login hooks run, which can thus rely on them.
  session.account().m_nLoginDate = server.settings().date();
  session.account().m_nPlatform = platform;
  session.send(Answer{});
  server.atLogin(session);
}

void logInByName(Session& session, const CPacket_LOGIN_REQ& request) {
  const std::string& password = session.server().settings().password;
  // An empty password in the settings turns this way of logging in off, even for a client that
  // sends an empty one.
  const bool right = !password.empty() && request.m_wstrPassword == password;
  admit<CPacket_LOGIN_RES>(session, right ? &request.m_wstrAccount : nullptr, request.m_sPlatform);
}

void logInByKey(Session& session, const CPacket_LOGIN_CHECK_REQ& request) {
  admit<CPacket_LOGIN_CHECK_RES>(session, session.server().accountOfKey(request.m_wstrLogin_Key), request.m_sPlatform);
}

void hearHeartbeat(Session&, const CPacket_HEARTBEAT_REQ&) {}

void tellDate(Session& session, const CPacket_CURRENT_DATE_REQ&) {
  session.send(CPacket_CURRENT_DATE_RES{session.server().settings().date()});
}

void completeLoad(Session& session, const CPacket_LOADING_COMPLETE_REQ&) {
  // The hooks run before the response, so whatever they send goes out ahead of it.
  session.server().atLoadComplete(session);
  session.send(CPacket_LOADING_COMPLETE_RES{});
}

void logOut(Session& session, const CPacket_LOGOUT_REQ&) { session.close(); }

}  // namespace

void serveLogin(GameServer& server) {
  server.onEvenBeforeLogin(checkVersion, logInByName, logInByKey, hearHeartbeat, tellDate);
  server.on(completeLoad, logOut);
}
