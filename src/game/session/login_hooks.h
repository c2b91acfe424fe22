#pragma once

class kv_DefClientPacket;

// Version, login and the parts of the load. Who wants to know how far it is listens to game/login/login_load.h.
namespace SOCKET_LOGIN {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_LOGIN
