#include "protocol/messages/login_messages.h"
#include "server/game/features.h"

namespace {

void tellTown(Session& session, const CPacket_HOMETOWN_INFO_REQ&) {
  const Account& account = session.account();
  session.send(CPacket_HOMETOWN_INFO_RES{0, account.m_Town, account.m_vecBuilding, account.m_vecDecoration,
                                         account.m_vecResident});
}

}  // namespace

void serveHometown(GameServer& server) { server.on(tellTown); }
