#pragma once

class kv_DefClientPacket;

// Fellows come and go, get more room, and one is the partner of multiplayer missions.
namespace SOCKET_FELLOW {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FELLOW
