#pragma once

class kv_DefClientPacket;

// What the servers say of a mission's run, from the question whether the player may enter to its end. Whoever refuses
// leads the player home.
namespace SOCKET_MISSION {

void registerHooks(kv_DefClientPacket& packets);
void registerMetropolisHooks(kv_DefClientPacket& packets);  // the first one calls it

}  // namespace SOCKET_MISSION
