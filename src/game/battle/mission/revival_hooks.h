#pragma once

class kv_DefClientPacket;

// Users of a multi mission who revive each other.
namespace SOCKET_RESURRECTION {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_RESURRECTION
