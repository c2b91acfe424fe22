#pragma once

class kv_DefClientPacket;

// What the server says of actors.
namespace SOCKET_ENTITY {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_ENTITY
