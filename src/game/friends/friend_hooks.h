#pragma once

class kv_DefClientPacket;

// Friends, and the strangers whom the server proposes.
namespace SOCKET_FRIEND {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FRIEND
