#pragma once

class kv_DefClientPacket;

// What the servers say of a mission, from the question whether the player may enter to the end of its run, which is
// among the results. Whoever refuses leads the player home.
namespace SOCKET_MISSION {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_MISSION
