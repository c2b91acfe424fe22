#pragma once

class kv_DefClientPacket;

// What the server says of actors. A notice about one that the running scene does not have is ignored.
namespace SOCKET_ENTITY {

void registerHooks(kv_DefClientPacket& packets);
void registerDropHooks(kv_DefClientPacket& packets);  // the first one calls it

}  // namespace SOCKET_ENTITY
