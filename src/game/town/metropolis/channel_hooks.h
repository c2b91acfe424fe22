#pragma once

class kv_DefClientPacket;

// What the server says of the metropolis's channels.
namespace SOCKET_CHANNEL {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_CHANNEL
