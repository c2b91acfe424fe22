#pragma once

class kv_DefClientPacket;

// What the game server pays for a won mission.
namespace SOCKET_MISSION_RESULT {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_MISSION_RESULT
