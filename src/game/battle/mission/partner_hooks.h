#pragma once

class kv_DefClientPacket;

// The partner fellows of a multi mission, which take turns with their users.
namespace SOCKET_PARTNER {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_PARTNER
