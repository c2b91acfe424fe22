#include "protocol/messages/system_messages.h"
#include "server/game/features.h"

namespace {

// It only takes note: the volumes belong to the device.
void takeVolumes(Session& session, const CPacket_SOUND_OPTION_CHANGE_REQ&) {
  session.send(CPacket_SOUND_OPTION_CHANGE_RES{});
}

}  // namespace

void serveOptions(GameServer& server) { server.on(takeVolumes); }
