#include "protocol/messages/fishing_messages.h"
#include "server/game/features.h"

namespace {

// Nobody has caught any yet.
void listCatches(Session& session, const CPacket_FISHING_INFO_REQ&) { session.send(CPacket_FISHING_INFO_RES{}); }

}  // namespace

void serveFishing(GameServer& server) { server.on(listCatches); }
