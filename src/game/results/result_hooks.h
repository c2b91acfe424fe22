#pragma once

class kv_DefClientPacket;

// How a mission ends, and what the game server pays for a won one.
namespace SOCKET_MISSION_RESULT {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_MISSION_RESULT
