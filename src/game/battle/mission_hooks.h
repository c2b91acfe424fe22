#pragma once

class kv_DefClientPacket;

// What the servers say of a mission's run, from the question whether the player may enter to its end. Whoever refuses
// leads the player home.
namespace SOCKET_MISSION {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_MISSION
