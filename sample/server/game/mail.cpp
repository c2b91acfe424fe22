#include "protocol/messages/mail_messages.h"
#include "server/game/features.h"

namespace {

void listPresents(Session& session, const CPacket_PRESENT_INFO_REQ&) {
  session.send(CPacket_PRESENT_INFO_RES{.m_PresentDataVec = session.account().m_vecPresent});
}

}  // namespace

void serveMail(GameServer& server) { server.on(listPresents); }
