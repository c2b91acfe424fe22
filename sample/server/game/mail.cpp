#include "protocol/messages/mail_messages.h"
#include "server/game/features.h"

namespace {

// Nobody sends any yet.
void listPresents(Session& session, const CPacket_PRESENT_INFO_REQ&) { session.send(CPacket_PRESENT_INFO_RES{}); }

}  // namespace

void serveMail(GameServer& server) { server.on(listPresents); }
