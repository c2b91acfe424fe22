#pragma once

class kv_DefClientPacket;

// Fellows join the party and leave it.
namespace SOCKET_FORMATION {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FORMATION
