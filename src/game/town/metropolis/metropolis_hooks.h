#pragma once

class kv_DefClientPacket;

namespace SOCKET_MISSION {

void registerMetropolisHooks(kv_DefClientPacket& packets);  // the way into the metropolis

}  // namespace SOCKET_MISSION
